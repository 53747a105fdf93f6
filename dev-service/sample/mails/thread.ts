/*
 * Turns a list of remarks into one long conversation, oldest first. Sender, folder, age and read
 * mark are not stored with a remark but computed from its position, so inserting or removing one
 * shifts the speaker of all that follow and can change what is in the inbox. A shared `sessionId`
 * ties the mails together.
 */
import { SystemFolder } from '../../mailbox/folders.ts';
import { clara, greta, jonas, mei } from '../people.ts';
import type { SampleIds, SampleMail } from '../SampleMail.ts';

const subject = 'Crane 7: noise in the slewing gear';

/** Jonas, Greta, Clara and Mei write in turn. */
const remarks = [
  'Crane 7 grinds when it turns left under load. The night shift heard it first.',
  'Our fitter can come on Tuesday. Could you measure the oil temperature before then?',
  'Is it safe to keep working until Tuesday? We have two ships this weekend.',
  'If not, crane 6 can take the first ship alone. It would add three hours.',
  'The oil is at 71 degrees after an hour, nine more than on crane 6.',
  'Then I would not lift more than 25 tons until we have seen the bearing.',
  'Agreed. Jonas, please tell the shift leads and put a note in the cabin.',
  'I have replanned the heavy boxes. Eleven of them move to crane 5.',
  'The note is up, and the load limiter is set to 25 tons.',
  'Our fitter found metal flakes in the grease. A sample is on its way to the lab.',
  'How long will the lab take?',
  'For planning: next week is quiet from Wednesday to Friday.',
  'The noise is louder today, and now in both directions.',
  'The lab confirms bearing steel. I am afraid the raceway is pitted.',
  'Then we stop the crane now. What does the downtime cost us a day?',
  'About 4,200, not counting ships that go elsewhere.',
  'Crane 7 is parked and pinned at the north end.',
  'The factory quotes nine weeks for a new bearing. I am looking for one in stock.',
  'Nine weeks is too long. Would a reconditioned one do?',
  'Nine weeks would run into the citrus season, too.',
  'Our sister terminal scrapped the same model last year. I will ask what they kept.',
  'Good news: our depot in Bergen has a new one from a cancelled order.',
  'Please reserve it. Price and delivery?',
  'Purchasing needs a second quote for anything above 50,000.',
  'The sister terminal kept nothing, so Bergen it is.',
  '46,800 including transport, and five days by road.',
  'Ordered. The purchase order follows this afternoon.',
  'It is PO 8841, booked to unplanned maintenance.',
  'We need a mobile crane to lift the upper works. How heavy are they?',
  '118 tons with the boom lowered. Four hydraulic jacks will do instead.',
  'Can the quay take the jacks at that spot?',
  'The drawings allow 20 tons per square metre there.',
  'Then we need spreader plates. The workshop can cut them.',
  'Make them two metres square. I will bring the jacks.',
  'The insurer wants a method statement before we begin.',
  'I have started one from last year’s rope change.',
  'I added the exclusion zone and the rescue plan.',
  'Read and signed from our side.',
  'The insurer has approved it. Where is the bearing?',
  'Held at customs: the tariff number was wrong. I have sent a correction.',
  'It arrived this morning and is under cover in shed 2.',
  'We can change it in one night if the wind stays below 8 metres a second.',
  'The forecast says 11. Shall we take Thursday?',
  'Thursday works. Nordic Tern leaves at 18:00.',
  'Floodlights and two riggers are booked.',
  'I will bring a second fitter.',
  'Good luck tonight. Call me at any hour if something is off.',
  'The canteen is leaving soup and coffee in the workshop.',
  'The old bearing was out at 01:40. Six bolts had to be drilled.',
  'The new one is in and torqued. The old raceway looks like a gravel path.',
  'Well done, all of you. When can we test?',
  'The test weights are free on Monday morning.',
  'The load test passed at 125 percent, without a sound.',
  'The certificate is in the post. Please retighten the bolts after 100 hours.',
  'Crane 7 is released for normal work.',
  'The total comes to 71,300, of which the insurer should cover about half.',
  'We have reached 100 hours. Two bolts took a quarter turn, and the oil stays at 60.',
  'That is normal. I suggest a grease sample every quarter, on all seven cranes.',
  'Let us do that. Mei, can you find room for it in the budget?',
  'Yes, it is only 1,900 a year. I have added it to the draft for the board.',
];

/**
 * Works together with the `<=` below and the order of the speakers. The comparison admits the four
 * newest mails, but one of them is Clara's and goes to the sent folder, which leaves three in the
 * inbox.
 */
const mailsInInbox = 3;

/** A conversation of sixty mails over two months. Clara has filed all but the latest. */
export function thread(ids: SampleIds): SampleMail[] {
  // This order decides who says what: remark 0 is by Jonas, 1 by Greta, 2 by Clara, 3 by Mei, and
  // 4 by Jonas again.
  const people = [jonas, greta, clara, mei];
  return remarks.map((remark, index) => {
    // The remainder is always a valid index, so the fallback is never used; it rules out undefined
    // for the type checker.
    const from = people[index % people.length] ?? jonas;
    // Number of mails that follow this one: 59 for the first of sixty, 0 for the newest.
    const later = remarks.length - 1 - index;
    // Applies to mails Clara receives; for her own this value is dropped below.
    const received = later <= mailsInInbox ? SystemFolder.Inbox : ids.crane;
    // The newest mail is 5 hours old and each earlier one 23 hours older, so the first is 5 + 59 *
    // 23 = 1362 hours old, nearly 57 days. `later > 2` leaves the last three unread, but one of
    // these is Clara's and counts as read, so two unread mails remain. Recipients are found by
    // comparing objects, which works because `from` is taken from the same array. Remarks enter
    // the HTML unescaped, so an ampersand or angle bracket in one must be written as an entity.
    return {
      from,
      to: people.filter((person) => person !== from),
      folderId: from === clara ? SystemFolder.Sent : received,
      sessionId: 'crane-7',
      subject: index === 0 ? subject : `Re: ${subject}`,
      hoursAgo: 5 + later * 23,
      isRead: from === clara || later > 2,
      body: `<p>${remark}</p><p>${from.name.split(' ')[0]}</p>`,
    };
  });
}
