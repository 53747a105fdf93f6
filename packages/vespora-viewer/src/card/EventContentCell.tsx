/*
 * Renders one piece of card content as plain text, as a given React element or as sanitised HTML,
 * depending on `nodeType`.
 */
import { fragmentProfile, sanitizeHtml } from 'corvane-html-sanitizer';
import { classNames } from 'pall-calendar';
import type { ReactNode } from 'react';

export const ContentCellNodeType = {
  text: 'text',
  richText: 'richText',
  element: 'element',
} as const;
export type ContentCellNodeType = keyof typeof ContentCellNodeType;

export interface CellData {
  nodeType: ContentCellNodeType;
  text?: string;
  element?: ReactNode;
  className?: string;
}

export function EventContentCell({ cellData }: { cellData: CellData }) {
  const { nodeType, text = '', element } = cellData;
  const className = classNames('union-event-card-content-row__text', cellData.className);
  if (nodeType !== ContentCellNodeType.richText) {
    return (
      <div className={className}>{nodeType === ContentCellNodeType.element ? element : text}</div>
    );
  }
  // Line breaks are turned into tags first, so the sanitiser sees the final markup: 'a', a line
  // break and 'b' go in as 'a<br>b'.
  const html = sanitizeHtml(text.replace(/\r?\n/g, '<br>'), fragmentProfile);
  // biome-ignore lint/security/noDangerouslySetInnerHtml: sanitised above.
  return <div className={className} dangerouslySetInnerHTML={{ __html: html }} />;
}
