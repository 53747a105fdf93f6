/*
 * Produces any number of plausible mails for load and scale, one at a time, so a large mailbox
 * need not be held in memory. An outer loop starts threads, each with one partner, one subject and
 * one set of facts, and an inner loop alternates between partner and owner. All choices come from
 * one seeded number source, so the order of the draws is part of the result.
 */
import { domainOf, type Person } from 'corvane-spec';
import { FolderType, SystemFolder } from '../mailbox/folders.ts';
import type { NewMail } from '../mailbox/Mail.ts';
import type { Mailbox } from '../mailbox/openMailbox.ts';
import { clara, correspondents, jonas, mei } from './people.ts';
import { writePdf } from './writePdf.ts';

const day = 24 * 60 * 60 * 1000;
/**
 * Counts 365 days a year and ignores leap days.
 */
const span = 3 * 365 * day;
const longestThread = 5;

const senders = [jonas, mei, ...correspondents];

const subjects = [
  'Arrival of {ship} on {weekday}',
  'Delivery note {number}',
  'Crane shift for {weekday}',
  'Question about invoice {number}',
  'Containers missing from {ship}',
  'Minutes of the {weekday} meeting',
  'Customs papers for {ship}',
  'New price list, version {number}',
  'Damage report {number}',
  'Holiday plan, please check by {weekday}',
];

const paragraphs = [
  '{ship} is expected at the pilot station on {weekday}; the exact time depends on the weather.',
  'Please compare the attached list with yours. Line {number} differs from what the customs office has.',
  'We have moved the second crane to quay 2, so that both ships can be unloaded at the same time.',
  'The driver waited for two hours because nobody had told the gate. Can we change that?',
  'I have asked for a written offer. As soon as it is here, you will get a copy with my comment.',
  'The insurance wants photographs of all four sides and the number of the seal, which is {number}.',
  'Could you send me the hours of last week until {weekday}? I need them for the report.',
  'Thank you for the quick answer. We will do it as you propose and let the customer know.',
];

const ships = ['MV Calder', 'MV Aurora', 'Nordic Tern', 'Ostrava Star', 'MV Lindholm', 'Sea Heron'];
const weekdays = ['Monday', 'Tuesday', 'Wednesday', 'Thursday', 'Friday'];

/** Makes a mailbox's mail of three years, oldest first: the same for every call, whenever it runs. */
export function* generateMails(
  { account, files, folders }: Mailbox,
  count: number,
  folderId?: string,
): Generator<NewMail> {
  // The count is the seed: the same count repeats the same draws, and another count gives
  // different mails from the start. Dates are not seeded; they are measured back from the current
  // time.
  const chance = createChance(count);
  const owner: Person = { name: account.displayName, email: account.email };
  const custom = folders
    .list()
    .flatMap(({ id, type }) => (type === FolderType.CustomMailFolder ? id : []));
  const start = Date.now() - span;
  // Spreads the mails evenly and leaves the last day free. A count of 1094 gives a step of one
  // day, with the first mail 1095 days old and the last one 2 days old.
  const step = (span - day) / count;

  // The scan is stored once, when the first mail is requested, and all attachments share its file
  // id under different names.
  const pdf = writePdf(['Scanned document', 'Northmere Terminal, document office']);
  const scan = { id: '1', size: pdf.length, fileId: files.add(pdf) };

  let index = 0;
  for (let thread = 0; index < count; thread++) {
    const partner = chance.pick(senders);
    // Made once per thread, so the subject, the text and the scan's name agree on ship, weekday
    // and number.
    const fill = createFill(chance);
    const subject = fill(chance.pick(subjects));
    // Cubing favours short threads: a draw of 0.5 gives 1 mail and 0.9 gives 4. The draw stays
    // below 1, so 5 is the maximum.
    const length = 1 + Math.floor(chance.next() ** 3 * longestThread);
    // The second condition may cut the last thread short, so that the total does not exceed the
    // count.
    for (let reply = 0; reply < length && index < count; reply++, index++) {
      const isOwn = reply % 2 === 1;
      const [from, to] = isOwn ? [owner, partner] : [partner, owner];
      const date = Math.round(start + index * step);
      // Gives 2 to 25 paragraphs, and the same one may occur twice.
      const text = Array.from({ length: 2 + Math.floor(chance.next() * 24) }, () =>
        fill(chance.pick(paragraphs)),
      );
      // Adding, removing or reordering a draw changes the mails that follow. Passing a folder id
      // does so too, because `folderFor` is then skipped. Unread mail occurs only among received
      // mails in the newest hundredth: with 1000 mails, from index 990 on, and there by a coin
      // toss. Every ninth mail, starting with the fifth, carries the scan.
      yield {
        from,
        date,
        to: [to],
        cc: chance.next() < 0.2 ? [clara, mei] : [],
        bcc: [],
        folderId: folderId ?? (isOwn ? SystemFolder.Sent : folderFor(chance, custom)),
        sessionId: `${account.uid}-${thread}`,
        subject: reply === 0 ? subject : `Re: ${subject}`,
        messageId: `<${thread}.${reply}@${domainOf(from.email)}>`,
        isRead: isOwn || index < count * 0.99 || chance.next() < 0.5,
        isHtml: true,
        attachments: index % 9 === 4 ? [{ ...scan, name: fill('Scan {number}.pdf') }] : [],
        body: `<p>Hello,</p><p>${text.join('</p><p>')}</p><p>Regards<br>${from.name}</p>`,
      };
    }
  }
}

type Chance = ReturnType<typeof createChance>;

function folderFor(chance: Chance, custom: string[]): string {
  // Three quarters go to the inbox, a twentieth to the deleted mails and the rest to a custom
  // folder. Without custom folders everything lands in the inbox, which also keeps `pick` away
  // from an empty list.
  const roll = chance.next();
  if (roll < 0.75 || custom.length === 0) return SystemFolder.Inbox;
  return roll < 0.8 ? SystemFolder.Deleted : chance.pick(custom);
}

/** Fills the gaps of a text with the ship, the day and the number of one piece of business. */
function createFill(chance: Chance) {
  const ship = chance.pick(ships);
  const weekday = chance.pick(weekdays);
  // Always five digits, from 10000 to 99999.
  const number = `${10_000 + Math.floor(chance.next() * 90_000)}`;
  // A string pattern replaces its first match only, so a text may use each gap once.
  return (text: string) =>
    text.replace('{ship}', ship).replace('{weekday}', weekday).replace('{number}', number);
}

/** Numbers from 0 to 1 that look random and are the same for the same seed. */
function createChance(seed: number) {
  let state = seed;
  function next(): number {
    // Keeps the state a 32-bit integer; the multiplications below wrap in the same way.
    state = (state + 0x6d2b79f5) | 0;
    let mixed = Math.imul(state ^ (state >>> 15), 1 | state);
    mixed = (mixed + Math.imul(mixed ^ (mixed >>> 7), 61 | mixed)) ^ mixed;
    // The unsigned shift removes the sign, so the result is at least 0 and always below 1. `pick`
    // relies on that to stay inside its list.
    return ((mixed ^ (mixed >>> 14)) >>> 0) / 2 ** 32;
  }
  function pick<Item>(items: readonly Item[]): Item {
    // The list must not be empty: the cast would hide an undefined result from the type checker.
    return items[Math.floor(next() * items.length)] as Item;
  }
  return { next, pick };
}
