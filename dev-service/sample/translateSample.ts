import type { Mailbox } from '../mailbox/openMailbox.ts';
import type { ServiceContext } from '../ServiceContext.ts';
import { changeSignatures, readSignatures } from '../settings/signatures.ts';
import names from './sampleNames.json' with { type: 'json' };

const languageRecord = 'sampleLanguage';

/** Lets the first sign-in choose the language of the names in a sample mailbox. */
export function awaitSampleLanguage({ records }: Mailbox): void {
  records.write(languageRecord, null);
}

/**
 * Translates the names of folders, tags, calendars, events, signatures and templates at the first
 * sign-in to a sample mailbox; `language` is such as "pt-BR". Mails stay as their senders wrote them.
 */
export function translateSample(
  { calendars }: ServiceContext,
  mailbox: Mailbox,
  language: string,
): void {
  const { account, folders, records, tags, templates } = mailbox;
  if (records.read(languageRecord) !== null) return;
  records.write(languageRecord, language);
  const byLanguage: Partial<Record<string, Partial<Record<string, string>>>> = names;
  const translated = byLanguage[language] ?? byLanguage[language.replace(/-.*/, '')];
  if (!translated) return;
  const translate = (name: string) => translated[name] ?? name;

  calendars.transaction(() => {
    for (const folder of folders.list()) {
      const name = translate(folder.name);
      if (name !== folder.name) folders.change(folder, { name });
    }
    for (const tag of tags.list()) tags.change(tag, { name: translate(tag.name) });
    for (const folder of calendars.foldersOf(account.email)) {
      calendars.saveFolder({ ...folder, name: translate(folder.name) });
    }
    for (const own of calendars.eventsOf(account.email)) {
      const subject = translate(own.content.subject);
      if (subject === own.content.subject) continue;
      const original = calendars.findEvent(own.master, own.uid) ?? own;
      for (const event of [original, ...calendars.copiesOf(original)]) {
        calendars.saveEvent({ ...event, content: { ...event.content, subject } });
      }
    }
    for (const template of templates.published()) {
      templates.save({ ...template, name: translate(template.name) });
    }
    const { personal, businessInfo } = readSignatures(mailbox);
    changeSignatures(mailbox, {
      personal: personal.map((signature) => ({
        ...signature,
        subject: translate(signature.subject),
        content: signature.content.replace(/[^<>]+/g, translate),
      })),
      businessInfo: { ...businessInfo, title: translate(businessInfo.title ?? '') },
    });
  });
}
