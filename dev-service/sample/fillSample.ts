/*
 * Sets up the whole sample: accounts first, then folders and a welcome mail, then the rich content
 * of one main mailbox. That mailbox gets contacts, sender lists, templates, notices, calendars,
 * mails, settings and held mails from the other sample modules. Order matters, because later steps
 * use what earlier ones made, above all the folder and tag ids that calendars, mails and settings
 * receive.
 */
import { writeHeldMails } from '../mailbox/heldMails.ts';
import type { Mailbox } from '../mailbox/openMailbox.ts';
import type { ServiceContext } from '../ServiceContext.ts';
import { senderListRecord } from '../settings/senderLists.ts';
import { addSampleAccounts } from './addSampleAccounts.ts';
import { addSampleCalendars } from './addSampleCalendars.ts';
import { addSampleDriveFiles } from './addSampleDriveFiles.ts';
import { addSampleIdentities } from './addSampleIdentities.ts';
import { addSampleNotices } from './addSampleNotices.ts';
import { addSampleContacts, addSampleMailGroups } from './addSamplePeople.ts';
import { addSampleSettings } from './addSampleSettings.ts';
import { addSampleTemplates } from './addSampleTemplates.ts';
import { sampleHeldMails } from './heldMails.ts';
import { archive } from './mails/archive.ts';
import { confidential, protectText } from './mails/confidential.ts';
import { delegation } from './mails/delegation.ts';
import { everyday } from './mails/everyday.ts';
import { german } from './mails/german.ts';
import { hostile } from './mails/hostile.ts';
import { invitation } from './mails/invitation.ts';
import { newsletter } from './mails/newsletter.ts';
import { onlyLight } from './mails/onlyLight.ts';
import { recent } from './mails/recent.ts';
import { thread } from './mails/thread.ts';
import { trackedSent } from './mails/trackedSent.ts';
import { welcome } from './mails/welcome.ts';
import { colleagues } from './people.ts';
import { addSampleMail, type SampleIds } from './SampleMail.ts';

/** Creates the sample accounts, and a believable mailbox for the first of them. */
export function fillSample(context: ServiceContext): void {
  const { accounts, mailboxOf, origin } = context;
  addSampleAccounts(accounts);
  // A colleague without a mailbox is dropped here, so `first` is the first colleague who has one,
  // and it is undefined if nobody does.
  const [first, ...others] = colleagues.flatMap(({ email }) => mailboxOf(email) ?? []);
  // System folders come before any mail, as the sample mails are filed in them by id.
  for (const mailbox of [first, ...others]) mailbox?.folders.addSystemFolders();
  for (const mailbox of others) addSampleMail(mailbox, welcome(mailbox));
  // Without a main mailbox the accounts are all that gets made.
  if (!first) return;

  addSampleMailGroups(first.mailGroups);
  // With a single mailbox `others` is empty, and undefined is passed as the second argument.
  addSampleContacts(first, others[0]);
  first.records.write(senderListRecord(false), [
    'cheap-toner.example',
    'desk@parcel-notice.example',
  ]);
  first.records.write(senderListRecord(true), ['portline.example']);

  addSampleIdentities(accounts, first);
  addSampleDriveFiles(first);
  addSampleTemplates(first);
  addSampleNotices(first, others[0]);
  // Must run before the calendars, mails and settings below, which refer to these folders and tags
  // by id.
  const ids = createFoldersAndTags(first);
  context.calendars.transaction(() => addSampleCalendars(context, first, ids));
  // Samples that need folder or tag ids, the origin or a fresh build are functions; the plain
  // constants go in as they are. The confidential mail is left out because it needs a second step.
  const mails = [
    ...archive(ids),
    ...thread(ids),
    ...recent(ids),
    ...everyday(ids),
    german,
    ...[newsletter(), invitation(), delegation(origin), onlyLight, hostile, trackedSent()],
  ];
  for (const mail of mails) addSampleMail(first, mail);
  addSampleSettings(context, first, ids);
  writeHeldMails(first, sampleHeldMails(first));
  // The inner call runs first and returns the stored mail, whose id `protectText` saves next to
  // the hidden text.
  protectText(first, addSampleMail(first, confidential));
}

/**
 * A parent folder has to be created before its children, since each child is given the parent's
 * id: Projects, then Quay 4, then Permits. The id of Projects itself is not returned, so samples
 * can't file mail there through these ids.
 */
function createFoldersAndTags({ folders, tags }: Mailbox): SampleIds {
  const projects = folders.create('Projects', '');
  const quay = folders.create('Quay 4', projects.id);
  const invoices = folders.create('Invoices', '');
  const customer = tags.create('Customer', '#0089ff');
  const waiting = tags.create('Waiting for answer', '#fb8c00');
  return {
    quay: quay.id,
    invoices: invoices.id,
    customer: customer.id,
    waiting: waiting.id,
    crane: folders.create('Crane 7', projects.id).id,
    permits: folders.create('Permits', quay.id).id,
    paid: folders.create('Paid', invoices.id).id,
    safety: tags.create('Safety', '#e53935').id,
  };
}
