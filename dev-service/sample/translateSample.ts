import { meetingRooms } from '../directory/directory.ts';
import type { ServiceContext } from '../ServiceContext.ts';

/**
 * Translates the sample mailboxes at the first sign-in to one of them; `language` is such as "pt-BR".
 * Mails and names stay as they are.
 */
export function translateSample(context: ServiceContext, language: string): void {
  const { accounts, calendars, directory, mailboxOf, mailGroups, sampleLanguage } = context;
  if (sampleLanguage.isChosen) return;
  const owners = [...directory.staff(), ...meetingRooms, ...mailGroups.list()];
  const { translate } = sampleLanguage;

  calendars.transaction(() => {
    sampleLanguage.choose(language);
    for (const { email } of accounts.list()) {
      const mailbox = mailboxOf(email);
      if (!mailbox) continue;
      const { drive, folders, records, tags, templates } = mailbox;
      for (const folder of folders.list()) {
        const name = translate(folder.name);
        if (name !== folder.name) folders.change(folder, { name });
      }
      for (const tag of tags.list()) tags.change(tag, translate(tag));
      for (const folder of calendars.foldersOf(email)) calendars.saveFolder(translate(folder));
      records.changeAll(translate);
      // These belong to all accounts: the second time there is nothing left to translate.
      for (const template of templates.published()) templates.save(translate(template));
      for (const owner of owners) {
        for (const item of drive.itemsOf(owner.email)) drive.update(translate(item));
      }
    }
    for (const owner of owners) {
      for (const event of calendars.eventsOf(owner.email)) calendars.saveEvent(translate(event));
    }
  });
}
