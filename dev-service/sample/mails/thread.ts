import { SystemFolder } from '../../mailbox/folders.ts';
import { clara, greta, jonas, mei } from '../people.ts';
import type { SampleMail } from '../SampleMail.ts';

const subject = 'Crane 7: noise in the slewing gear';
const length = 60;

const remarks = [
  'The noise is back since this morning, but only when the crane turns left under load.',
  'Our fitter can come on Tuesday. Could you measure the oil temperature before?',
  'Temperature is 71 degrees after an hour. That is nine more than on crane 6.',
  'Then I would not lift more than 25 tons until we have seen the bearing.',
  'Understood, I have told the shift leads and put a note in the cabin.',
  'What does the downtime cost us a day? I need the number for the insurer.',
  'About 4,200 a day, without the ships that go elsewhere.',
  'The bearing has arrived. We can change it in one night if the wind stays below 8 metres.',
  'The wind forecast says 11. Shall we take Thursday?',
  'Thursday is fine. I will bring a second fitter.',
];

/** A conversation of sixty mails between four people, sent and received. */
export function thread(): SampleMail[] {
  const people = [jonas, greta, clara, mei];
  return Array.from({ length }, (_, index) => {
    const from = people[index % people.length] ?? jonas;
    const to = people.filter((person) => person !== from);
    return {
      ...{ from, to },
      folderId: from === clara ? SystemFolder.Sent : SystemFolder.Inbox,
      sessionId: 'crane-7',
      subject: index === 0 ? subject : `Re: ${subject}`,
      hoursAgo: 2 + (length - index) * 3,
      isRead: from === clara || index < length - 2,
      body: `<p>${remarks[index % remarks.length]}</p><p>${from.name.split(' ')[0]}</p>`,
    };
  });
}
