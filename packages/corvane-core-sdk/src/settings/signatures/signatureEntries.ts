import { NumericBoolean, SignatureDefaultType } from 'corvane-interface';
import type { SignatureRecord } from 'corvane-request-routes';
import { escapeHtmlEntities } from 'corvane-utils';
import { type HtmlParser, toMailBodyHtml } from '../../mail/compose/body/htmlParser.ts';

export type SignatureSourceType = 'webmail' | 'pallmail' | 'business';

export interface SignatureEntry<Source extends SignatureSourceType = SignatureSourceType> {
  id: string;
  sourceType: Source;
  /** The signature's title. */
  subject: string;
  isNewDefault: boolean;
  isResponseDefault: boolean;
  /** May be absent or outdated for a personal signature: use `getSignatureContent`. */
  contentHTML?: string;
}

export type PersonalSignatureEntry = SignatureEntry<'webmail' | 'pallmail'>;

export interface SignatureDefaultChange {
  signatureId: string;
  sourceType: PersonalSignatureEntry['sourceType'];
  defaultType: SignatureDefaultType;
  isEnable: boolean;
}

export const DefaultTypeToRPCTypeMap = {
  [SignatureDefaultType.New]: 'TagsignatureIdForNew',
  [SignatureDefaultType.ReplyAndForward]: 'TagsignatureIdForResponse',
} as const;

export const DeafultTypeToItemKeyMap = {
  [SignatureDefaultType.New]: 'isNewDefault',
  [SignatureDefaultType.ReplyAndForward]: 'isResponseDefault',
} as const;

/** Sets or clears a default. Each slot has at most one default across all sources. */
export function changeSignatureDefaultTypeInList(
  entries: readonly PersonalSignatureEntry[],
  { signatureId, sourceType, defaultType, isEnable }: SignatureDefaultChange,
): PersonalSignatureEntry[] {
  const flag = DeafultTypeToItemKeyMap[defaultType];
  return entries.map((entry) => {
    const isTarget = entry.id === signatureId && entry.sourceType === sourceType;
    if (isTarget) return { ...entry, [flag]: isEnable };
    return isEnable && entry[flag] ? { ...entry, [flag]: false } : entry;
  });
}

/** Fills every element of the class "disclaimer" with a plain text. */
export function replaceDisclaimer(html: string, text: string, htmlParser: HtmlParser): string {
  const signature = htmlParser.parse(html);
  for (const element of signature.querySelectorAll('.disclaimer')) {
    element.innerHTML = escapeHtmlEntities(text).replaceAll('\n', '<br>');
  }
  return toMailBodyHtml(signature);
}

/** Leaves out unknown sources, and PallMail signatures without content. */
export function toPersonalSignatureEntries(
  records: readonly SignatureRecord[],
  htmlParser: HtmlParser,
): PersonalSignatureEntry[] {
  return records.flatMap((record) => {
    const { id, sourceType, subject, content, disclaimer, defaultTypeSet } = record;
    if (sourceType !== 'webmail' && !(sourceType === 'pallmail' && content)) return [];
    const hasDisclaimer = record.disclaimerStatus === NumericBoolean.True && disclaimer && content;
    return {
      id,
      sourceType,
      subject,
      isNewDefault: defaultTypeSet?.TagsignatureIdForNew === true,
      isResponseDefault: defaultTypeSet?.TagsignatureIdForResponse === true,
      contentHTML: hasDisclaimer ? replaceDisclaimer(content, disclaimer, htmlParser) : content,
    };
  });
}
