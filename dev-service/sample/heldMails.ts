/*
 * Supplies six mails that were stopped by a rule, for the screen where an auditor decides on them.
 * The three newest have no review and are still open; the others carry a decision, its time and
 * the reviewer. All times are offsets from one `now`, so they keep their distances whenever the
 * sample is made.
 */
import type { HeldMail } from '../mailbox/heldMails.ts';
import type { Mailbox } from '../mailbox/openMailbox.ts';
import { clara, greta, jonas, mei, omar, ruth } from './people.ts';

const hour = 60 * 60 * 1000;

/** What Clara has to review as her team's auditor. */
export function sampleHeldMails({ files }: Mailbox, now = Date.now()): HeldMail[] {
  // A caller can pass a fixed `now` to get repeatable dates.
  const ago = (hours: number) => now - hours * hour;
  // The attachment's size is read from this buffer, so it counts bytes and follows any change of
  // the text. Each call adds the file to the store again.
  const addresses = Buffer.from(
    'Name,Street,Pick-up\nDaniel Costa,Mill Lane 4,21:15\nIda Lund,Dyke Road 18,21:30\n',
  );
  // Newest first. A review must be later than its mail, so its offset is the smaller one: 50 and
  // 47 hours ago mean a decision after three hours, and 170 and 122 mean an automatic one after
  // 48.
  return [
    {
      id: 'held-1',
      from: jonas,
      to: [greta],
      date: ago(1),
      rule: 'Prices to external recipients',
      subject: 'Our ceiling for the crane 7 overhaul',
      body: '<p>Dear Greta,</p><p>we can go up to 184,000 euros if the spreader is included.</p><p>Jonas</p>',
    },
    {
      id: 'held-2',
      from: mei,
      to: [jonas],
      date: ago(4),
      rule: 'Personal data',
      subject: 'Home addresses of the night shift',
      attachments: [
        { id: '1', name: 'Night shift.csv', size: addresses.length, fileId: files.add(addresses) },
      ],
      body: '<p>Hi Jonas,</p><p>the list for the taxi service is ready. Please delete it after use.</p><p>Mei</p>',
    },
    {
      id: 'held-3',
      from: jonas,
      to: [omar, ruth],
      date: ago(22),
      rule: 'Prices to external recipients',
      subject: 'Berth fees from January',
      body: '<p>Hello both,</p><p>berth fees rise by 3.1&nbsp;% on 1 January. Existing bookings keep their price.</p><p>Jonas</p>',
    },
    {
      id: 'held-4',
      from: mei,
      to: [ruth],
      date: ago(50),
      rule: 'Personal data',
      subject: 'Reference for Daniel Costa',
      body: '<p>Dear Ruth,</p><p>Daniel worked on our quays for six years, and we recommend him warmly.</p><p>Mei</p>',
      review: { isApproved: true, reviewer: clara.name, time: ago(47) },
    },
    {
      id: 'held-5',
      from: jonas,
      to: [omar],
      date: ago(75),
      rule: 'Prices to external recipients',
      subject: 'Fwd: Internal margins per shipping line',
      body: '<p>Omar, for your eyes only.</p>',
      review: { isApproved: false, reviewer: clara.name, time: ago(74) },
    },
    {
      id: 'held-6',
      from: mei,
      to: [greta],
      date: ago(170),
      rule: 'Personal data',
      subject: 'Visitor passes for your fitters',
      body: '<p>Dear Greta,</p><p>the passes will be waiting at gate 2 on Monday.</p><p>Mei</p>',
      review: { isApproved: true, reviewer: 'AutoApproval', time: ago(122) },
    },
  ];
}
