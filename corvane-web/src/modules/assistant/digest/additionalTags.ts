import { jsonParse } from 'corvane-spec';

const additionalTagNames = ['approval', 'invitation', 'question', 'urgent'] as const;

export type AdditionalTagName = (typeof additionalTagNames)[number];
export type MailAiAdditionalTags = Partial<Record<AdditionalTagName, true>>;

/** Reads the tags that are stored with a mail, as a JSON array of names. */
export function parseMailAiAdditionalTags(stored: string | undefined): MailAiAdditionalTags {
  const json = jsonParse(stored || '[]');
  const names: readonly unknown[] = json.isOk() && Array.isArray(json.value) ? json.value : [];
  const known = additionalTagNames.filter((name) => names.includes(name));
  return Object.fromEntries(known.map((name) => [name, true]));
}
