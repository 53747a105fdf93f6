/*
 * Lists the older part of the main sample mailbox, from about eight days to more than a year back.
 * Each entry goes through `letter`, which supplies the inbox, the read state, the recipient and
 * the HTML; the optional last argument changes what differs, such as folder, tags, files or reply
 * marks. Folders and tags made for the sample come in through `ids`, so they must exist before
 * this runs. Nothing is stored here: the caller adds the returned mails one by one.
 */
import { at } from '../../directory/directory.ts';
import { SystemTag } from '../../mailbox/TagStore.ts';
import { drawBars } from '../drawPicture.ts';
import { letter, pdf } from '../letter.ts';
import {
  anneke,
  clara,
  daniel,
  fiona,
  greta,
  haruka,
  helpdesk,
  jonas,
  liWei,
  lukas,
  mei,
  omar,
  priya,
  ruth,
  sofia,
  tomasz,
  travel,
} from '../people.ts';
import type { SampleIds, SampleMail } from '../SampleMail.ts';

/**
 * A group address in the shape of a person, so it can stand in a recipient list. Given as `to`, it
 * replaces the default recipient instead of joining it, so the near miss and the dwell time mails
 * don't name the mailbox owner among their recipients.
 */
const operations = { name: 'Operations', email: at('operations') };
/**
 * Used in the same way for the revised drawings, which are also filed in the Quay 4 folder. The
 * recipient and the folder are set separately: writing to this address does not move a mail there
 * by itself.
 */
const quayProject = { name: 'Quay 4 project', email: at('quay4') };

/** Older mail, thinning out over more than a year. */
export function archive(ids: SampleIds): SampleMail[] {
  // Entries run from newest to oldest, and a new one belongs at the place its age gives it. Ages
  // are days with a fraction, which `letter` multiplies by 24: 8.2 becomes 196.8 hours, so the
  // mails don't all share one time of day. The one mail sent by the owner goes to the sent folder
  // without being told to, and the line break in its text starts a new paragraph. The chart has no
  // contentId, so it is a plain attachment and not a picture inside the text.
  return [
    letter(
      8.2,
      jonas,
      'Near miss at the truck gate',
      'A driver left his cab inside the transfer zone while a straddle carrier was approaching. Nobody was hurt. I propose a barrier that locks until the lane is clear.',
      { to: [operations], tagIds: [ids.safety, SystemTag.Complete], isReplied: true },
    ),
    letter(
      9.4,
      omar,
      'Demurrage on booking PL-55120',
      'Our customer disputes four days of storage, since customs held the box. Can we split the charge?',
      { tagIds: [ids.customer, ids.waiting] },
    ),
    letter(
      11.1,
      priya,
      'Welcome our new apprentices',
      'Amara and Felix start on Monday in the workshop. Please say hello when you see them, and be patient with the radio protocol.',
      { to: [clara, jonas, mei] },
    ),
    letter(
      12.3,
      daniel,
      'Permit granted: night work at quay 4',
      'The permit covers twelve nights. Piling must stop at 23:00.',
      {
        folderId: ids.permits,
        files: [pdf('Permit HA-2207', 'Night work, quay 4', 'Noise limit: 55 dB at the fence')],
      },
    ),
    letter(
      13.5,
      ruth,
      'Colour samples for the gatehouse',
      'I have left three boards with your reception. The slate grey hides dirt best.',
    ),
    letter(
      15.2,
      helpdesk,
      'Planned maintenance of the yard system on Sunday',
      'The system is unavailable from 02:00 to 05:00. Handheld terminals keep working offline and upload afterwards.',
    ),
    letter(17.4, liWei, '中秋快乐！', '感谢贵公司一年来的支持，祝您和团队节日愉快，阖家幸福。'),
    letter(
      19.1,
      greta,
      'Training dates for your crane drivers',
      'We can offer two simulator days for up to six drivers. The second day covers twin lifts and emergency stops.',
      { files: [pdf('Course outline', 'Day 1: load control', 'Day 2: twin lifts')] },
    ),
    letter(
      21.3,
      clara,
      'Thank you for a record week',
      'Everyone,\n5,140 containers, no accidents and no ship kept waiting. Cake is in the canteen at three.',
      { to: [jonas, mei, priya] },
    ),
    letter(
      23.6,
      tomasz,
      'Track 2 points failure: what happened',
      'A frozen switch motor held your train for three hours. We have fitted a heater and will credit the waiting time.',
    ),
    letter(
      26.2,
      ruth,
      'Invoice 10417',
      'Thank you for your order. Payment is due within 30 days.',
      { folderId: ids.paid, files: [pdf('Invoice 10417', 'Line marking, 900 metres: 2,160')] },
    ),
    letter(
      29.3,
      mei,
      'Dwell times are creeping up',
      'Import boxes now stay 5.8 days on average, against 4.9 in spring. Two forwarders account for most of it.',
      {
        to: [operations],
        tagIds: [SystemTag.Star],
        files: [{ name: 'Dwell times.png', content: drawBars([0.55, 0.58, 0.66, 0.72, 0.8]) }],
      },
    ),
    letter(
      34.1,
      anneke,
      'Diving inspection needs a calm day',
      'We need six hours without ship movements at quay 2. Which weekday is quietest?',
      { isReplied: true },
    ),
    letter(
      38.4,
      lukas,
      'Revised drawings, quay 4 crane rail',
      'Revision C moves the rail joint away from the drain. Please discard revision B.',
      {
        to: [quayProject],
        folderId: ids.quay,
        files: [pdf('Drawing Q4-031 rev C', 'Crane rail, sections 1 to 6')],
      },
    ),
    letter(
      43.2,
      sofia,
      'Volumes for the coming season',
      'The harvest looks good: we expect 40 containers a week from November, peaking at 65 in January.',
      { tagIds: [ids.customer] },
    ),
    letter(
      49.5,
      fiona,
      'Claim 7731 settled',
      'The insurer has accepted the claim for the dropped container in full. The payment should reach you within ten days.',
      { tagIds: [SystemTag.Complete] },
    ),
    letter(
      56.3,
      haruka,
      'ご訪問のお礼',
      '先日はターミナルをご案内いただき、誠にありがとうございました。今後ともよろしくお願いいたします。',
    ),
    letter(
      61.2,
      lukas,
      'Invoice BT-3306, second instalment',
      'As agreed, this covers the completed piling.',
      { folderId: ids.paid, files: [pdf('Invoice BT-3306', 'Piling, 48 piles: 312,000')] },
    ),
    letter(
      68.4,
      daniel,
      'Consultation on the new harbour dues',
      'The draft lowers dues for ships that use shore power. Comments are welcome for six weeks.',
      { isForwarded: true },
    ),
    letter(
      77.1,
      jonas,
      'Photos from the open day',
      'About 900 visitors came, and the queue for the crane cabin never ended. The pictures are on the shared drive.',
    ),
    letter(
      89.3,
      priya,
      'Your objectives for the second half',
      'As discussed: finish quay 4, bring truck turnaround under 30 minutes, and name a deputy.',
      { tagIds: [SystemTag.Important] },
    ),
    letter(
      104.2,
      daniel,
      'Environmental assessment accepted',
      'No further conditions, apart from the bubble curtain during piling.',
      { folderId: ids.permits },
    ),
    letter(
      121.4,
      omar,
      'Framework agreement, signed copy',
      'It runs for three years, with a review of the rates every January. I look forward to working with you.',
      {
        tagIds: [ids.customer, SystemTag.Star],
        files: [pdf('Framework agreement', 'Portline Shipping and Northmere Terminal')],
      },
    ),
    letter(
      148.3,
      travel,
      'How was your stay in Gdańsk?',
      'Two minutes of your time help us choose better hotels.',
    ),
    letter(
      183.2,
      tomasz,
      'Introducing myself',
      'I have taken over your account from Marta. My direct line is in the directory; call whenever a train is late.',
    ),
    letter(
      240.1,
      greta,
      'Annual inspection certificates',
      'All seven cranes passed. Keep an eye on the slewing bearing of crane 7, where the play is near the limit.',
      { tagIds: [ids.safety], files: [pdf('Inspection certificates', 'Cranes 1 to 7: passed')] },
    ),
    letter(
      410.3,
      priya,
      'Congratulations!',
      'The board confirmed your appointment as terminal manager this morning. Well deserved.',
      { tagIds: [SystemTag.Star] },
    ),
  ];
}
