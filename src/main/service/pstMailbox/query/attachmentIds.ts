import type { PstAttachmentType } from '../../storage/schema/pstMailboxSchema.ts';

/**
 * An attachment URI names an inline image by its content id, and any other attachment by its
 * position. A content id may be a number too, but never holds angle brackets.
 */
export function toAttachmentId(contentId: string, type: PstAttachmentType): string {
  return type === 'inline' ? contentId : `<${contentId}>`;
}

export function parseAttachmentId(id: string): { contentId: string; type: PstAttachmentType } {
  const position = /^<(\d+)>$/.exec(id)?.[1];
  return position ? { contentId: position, type: 'attachment' } : { contentId: id, type: 'inline' };
}
