/*
 * Builds eight fixed mails as plain data, spread over the inbox, two of the sample's own folders,
 * and the drafts, spam and deleted folders. Each mail carries its age in `hoursAgo` instead of a
 * date. The attachments and the arrival date are made anew on each call: `getArrival` feeds the
 * calendar header of the schedule mail, while `drawBars` and `writePdf` supply the bytes of the
 * chart and the documents. The caller must pass ids of existing folders and tags, because they go
 * into the mails unchecked.
 */
import { SystemFolder } from '../../mailbox/folders.ts';
import { SystemTag } from '../../mailbox/TagStore.ts';
import { drawBars } from '../drawPicture.ts';
import { clara, greta, jonas, mei, omar, portline, ruth } from '../people.ts';
import type { SampleIds, SampleMail } from '../SampleMail.ts';
import { writePdf } from '../writePdf.ts';

/**
 * The mail that attaches this table quotes its last row, 19,870 containers and 11.4 hours, so a
 * change here has to be repeated in that text. The bars passed to `drawBars` fall from month to
 * month like the last column, but they are separate numbers and not computed from it.
 */
const figures = `Month,Containers,Hours per ship
June,18240,13.1
July,19105,12.4
August,19870,11.4
`;

/** The next Friday at half past five, when a ship arrives. */
function getArrival(): Date {
  const arrival = new Date();
  // Friday is day 5, and 12 minus the weekday, modulo 7, counts the days until then: Sunday gives
  // 12 % 7 = 5, Thursday 8 % 7 = 1, Saturday 6. On a Friday the remainder is 0, and `|| 7` turns
  // it into a full week, so the result is at least one day ahead and not an arrival that may have
  // passed this morning. `setDate` carries a day number beyond the end of the month into the next
  // one.
  arrival.setDate(arrival.getDate() + ((12 - arrival.getDay()) % 7 || 7));
  // Sets the wall-clock time of the service's own time zone, and clears seconds and milliseconds.
  // The mail text says 05:30 in words, while the header gets the same moment through
  // `toISOString`, which writes it in UTC and can therefore show another hour.
  arrival.setHours(5, 30, 0, 0);
  return arrival;
}

/** What a working day brings, with and without files; the ids name the sample's own folders and tags. */
export function everyday(ids: SampleIds): SampleMail[] {
  // The order is not by age: `hoursAgo` runs 1, 6, 26, 96, 44, 22, 33, 173. Some entries depend on
  // each other. The draft answers the offer, so its subject repeats the offer's after "Re:" and
  // its 22 hours put it four hours later than the offer's 26. In the schedule mail, 230 and 182
  // add up to the 412 containers named above them. Header and `extData` values are strings, which
  // is why each object goes through `JSON.stringify` first.
  return [
    {
      folderId: SystemFolder.Inbox,
      from: mei,
      to: [clara],
      cc: [jonas],
      subject: 'August figures',
      hoursAgo: 1,
      tagIds: [SystemTag.Important],
      files: [
        { name: 'August figures.csv', content: Buffer.from(figures) },
        { name: 'Hours per ship.png', content: drawBars([0.9, 0.82, 0.7]) },
      ],
      body: `<p>Hi Clara,</p><p>August was the best month so far: 19,870 containers and only 11.4 hours per ship.
        The table and a chart for your slides are attached.</p><p>Could you send me your comment by Thursday noon?</p><p>Mei</p>`,
    },
    {
      folderId: SystemFolder.Inbox,
      from: omar,
      to: [clara],
      subject: 'Change of schedule: MV Calder arrives on Friday',
      hoursAgo: 6,
      isPlain: true,
      tagIds: [ids.customer, SystemTag.FollowUp],
      headers: {
        aiAdditionalTags: JSON.stringify(['question', 'urgent']),
        aiCalendarEvent: JSON.stringify({
          isCalendarMail: true,
          subject: 'Arrival of MV Calder',
          location: 'Pilot station',
          startTime: getArrival().toISOString(),
        }),
      },
      body: `Dear Clara,

the Calder lost a day in the storm and will reach the pilot station on Friday at 05:30.
She carries 412 containers for you:

  - 230 for the inland terminal
  - 182 for quay 2, among them 14 refrigerated ones

Can you keep the two cranes for us?  See https://portline.example/ships/calder for her position.

Best regards
Omar Benali
Portline Shipping
+44 20 7946 0958
`,
    },
    {
      folderId: SystemFolder.Inbox,
      from: greta,
      to: [clara],
      subject: 'Offer for the new spreader',
      hoursAgo: 26,
      isRead: true,
      isReplied: true,
      asksForReceipt: true,
      files: [
        {
          name: 'Offer 2214.pdf',
          content: writePdf([
            'Offer 2214',
            'One telescopic spreader, 40 tons: 86,400',
            'Fitting and trial run: 5,200',
            'Delivery eight weeks after your order.',
            'Halvorsen Cranes',
          ]),
        },
      ],
      body: `<p>Hello Clara,</p><p>as promised, our offer is attached. The price holds until the end of the month.</p>
        <p>Kind regards<br>Greta Halvorsen</p>`,
    },
    {
      folderId: ids.invoices,
      from: ruth,
      to: [clara],
      subject: 'Invoice 10482',
      extData: {
        'x-tervix-smime-check': JSON.stringify({ signStatus: 'valid', signer: ruth }),
      },
      hoursAgo: 96,
      isRead: true,
      files: [
        {
          name: 'Invoice 10482.pdf',
          content: writePdf(['Invoice 10482', 'Paint, 420 litres: 1,344']),
        },
      ],
      body: '<p>Dear Clara,</p><p>please find our invoice attached.</p><p>Brightwell &amp; Sons</p>',
    },
    {
      folderId: ids.quay,
      from: jonas,
      to: [clara],
      subject: 'Quay 4: shift plan for the inspection',
      hoursAgo: 44,
      body: `<p>Clara, here is who works where on Thursday:</p>
        <table border="1" cellpadding="6" cellspacing="0"><tr><th>Time</th><th>Quay 2</th><th>Quay 4</th></tr>
        <tr><td>6 to 10</td><td>Team A</td><td rowspan="2">Inspection</td></tr>
        <tr><td>10 to 14</td><td>Team B</td></tr></table><p>Jonas</p>`,
    },
    {
      folderId: SystemFolder.Drafts,
      from: clara,
      to: [greta],
      subject: 'Re: Offer for the new spreader',
      hoursAgo: 22,
      isRead: true,
      body: '<p>Hello Greta,</p><p>thank you for the offer. Before I order, could you</p>',
    },
    {
      folderId: SystemFolder.Spam,
      from: { name: 'Office Deals', email: 'deals@cheap-toner.example' },
      to: [clara],
      subject: 'LAST CHANCE: 80 % off toner',
      hoursAgo: 33,
      body: '<p>Only today! Buy ten, pay two. <a href="https://cheap-toner.example">Order now</a></p>',
    },
    {
      folderId: SystemFolder.Deleted,
      from: portline,
      to: [clara],
      subject: 'Portline Weekly: new berths in the north',
      hoursAgo: 173,
      isRead: true,
      body: '<p>The newsletter of last week.</p>',
    },
  ];
}
