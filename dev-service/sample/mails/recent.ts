/*
 * Lists eighteen letters to and from Clara, most of them in the form `letter(age, sender, subject,
 * text, options)`, where a smaller age means a later mail. Options appear only where a letter has
 * something special, such as an unread mark, tags, files or a conversation. `textFile` and `pdf`
 * build most attachments, `drawBars` the one chart. The only folder named here is `ids.quay`, on
 * the last letter; the others leave the choice to `letter`. The caller's tag ids mark customers,
 * safety matters and things that wait.
 */
import { SystemTag } from '../../mailbox/TagStore.ts';
import { drawBars } from '../drawPicture.ts';
import { letter, pdf, textFile } from '../letter.ts';
import {
  anneke,
  clara,
  daniel,
  fiona,
  haruka,
  helpdesk,
  jonas,
  liWei,
  lukas,
  mei,
  minjun,
  priya,
  sofia,
  tomasz,
  travel,
  weather,
} from '../people.ts';
import type { SampleIds, SampleMail } from '../SampleMail.ts';

/** The past week, with its unread mail and short conversations. */
export function recent(ids: SampleIds): SampleMail[] {
  // Letters that share a `sessionId` form a conversation: three under `reefers`, aged 2.9, 2.7 and
  // 2.1, and two under `saturday-train`, aged 3.6 and 3.4. Within each the ages must fall, or an
  // answer would come before its question. Clara's own answers name their recipient in `to`. Some
  // letters are there for their shape: an empty subject, a very long one, a sender without a name,
  // and Chinese, Japanese and Korean text. Texts and files agree: 239,400 against 210,000 is the
  // 14% of overtime, and bars three and four are the worn panels.
  return [
    letter(
      0.075,
      daniel,
      'Berth 3 closed for dredging tonight, 22:00 to 04:00',
      'The dredger starts earlier than announced. No vessel may lie at berth 3 during these hours, and the approach is limited to one-way traffic.\nPlease confirm that Sea Heron will have left by 21:30.',
      { isRead: false, highPriority: true, cc: [jonas] },
    ),
    letter(
      0.12,
      liWei,
      '关于“海云八号”靠泊时间的确认',
      'Clara 您好：\n“海云八号”预计下周二上午八点抵达锚地，共载有 386 个集装箱，其中冷藏箱 24 个。请确认泊位和岸桥安排。\n装箱清单见附件，谢谢！',
      {
        isRead: false,
        tagIds: [ids.customer],
        files: [
          textFile(
            '装箱清单.csv',
            '箱号,类型,重量',
            'HYLU4410273,冷藏,24180',
            'HYLU4410301,普通,18950',
          ),
        ],
      },
    ),
    letter(0.17, jonas, 'Lunch?', 'The new place by the lock gate, 12:30. Mei is coming too.'),
    letter(
      0.33,
      weather,
      'Gale warning: south-west 8, gusts to 45 knots',
      'Valid from 18:00 until 06:00 for the outer harbour and the estuary. Crane operators should expect the wind limit to be exceeded.',
    ),
    letter(
      0.95,
      priya,
      'Budget review: three questions before the board meeting',
      'Hi Clara,\nI have been through your draft and it is nearly there. Three things will come up:\nFirst, overtime is 14% above plan. Is that the crane outage alone, or do we need a fifth shift lead?\nSecond, the spreader is listed under maintenance, but at that price it is an investment and has to be written off over eight years.\nThird, energy: your figure assumes the old tariff. The new contract starts in March.\nMy comments are in the attached sheet. Half an hour tomorrow should settle it.',
      {
        isRead: false,
        tagIds: [SystemTag.FollowUp],
        files: [
          textFile(
            'Budget comments.csv',
            'Item,Plan,Forecast',
            'Overtime,210000,239400',
            'Energy,480000,512000',
          ),
        ],
      },
    ),
    letter(
      1.2,
      haruka,
      '来月の寄港スケジュールについて',
      'Clara 様\nいつもお世話になっております。来月より当社の定期便は毎週木曜日の寄港に変更となります。\n新しいスケジュールをご確認のうえ、ご不明な点がございましたらお知らせください。',
      { tagIds: [ids.customer] },
    ),
    letter(
      1.4,
      helpdesk,
      'Your password expires in 7 days',
      'Change it under Settings, Account security. We will never ask for your password by mail or by phone.',
    ),
    letter(
      2.9,
      sofia,
      'Reefer temperatures on last week’s citrus shipment',
      'Dear Clara,\nTwo of our containers arrived in Leeds at 9 degrees instead of 5. Could you check whether they were unplugged while they stood in your yard?',
      { sessionId: 'reefers', tagIds: [ids.customer], isReplied: true },
    ),
    letter(
      2.7,
      clara,
      'Re: Reefer temperatures on last week’s citrus shipment',
      'Dear Sofía,\nI am sorry to hear that. Our log shows both on power throughout, apart from 25 minutes during loading. I attach the readings.',
      {
        sessionId: 'reefers',
        to: [sofia],
        files: [
          textFile(
            'Reefer log.csv',
            'Time,Container,Degrees',
            '06:00,FLVU220918,5.1',
            '12:00,FLVU220918,5.2',
          ),
        ],
      },
    ),
    letter(
      2.1,
      sofia,
      'Re: Reefer temperatures on last week’s citrus shipment',
      'Thank you, that clears your side. It must have happened on the road, so I will take it up with the haulier.',
      { sessionId: 'reefers' },
    ),
    letter(
      2.3,
      anneke,
      'Survey report: fender damage at quay 2',
      'The third and fourth fender panels are cracked through and should be replaced before the winter storms. The concrete behind them is sound.\nThe report and a chart of the measurements are attached.',
      {
        isForwarded: true,
        tagIds: [ids.safety, SystemTag.Important],
        files: [
          pdf('Survey report Q2-118', 'Panels 3 and 4: replace', 'Quay wall: no findings'),
          { name: 'Panel wear.png', content: drawBars([0.2, 0.3, 0.95, 0.9, 0.25]) },
        ],
      },
    ),
    letter(
      3.2,
      travel,
      'Booking confirmed: Rotterdam, 2 nights',
      'Your reference is WF-83K2. The train leaves at 07:16 from platform 4, and the hotel expects you from 15:00.',
      {
        tagIds: [SystemTag.Star],
        files: [
          pdf(
            'Itinerary WF-83K2',
            'Outbound 07:16, coach 9, seat 41',
            'Return 17:58, coach 5, seat 12',
          ),
        ],
      },
    ),
    letter(
      3.6,
      tomasz,
      'Extra train on Saturdays?',
      'We have a free path on Saturday mornings from next month. If you can fill 30 wagons, I can offer it at the weekday rate.',
      { tagIds: [ids.waiting], isReplied: true, sessionId: 'saturday-train' },
    ),
    letter(
      3.4,
      clara,
      'Re: Extra train on Saturdays?',
      'Interesting. We can commit to 24 wagons now and probably 30 by spring. Would that do for a start?',
      { to: [tomasz], sessionId: 'saturday-train' },
    ),
    letter(
      4.3,
      minjun,
      '선박 부품 납기 안내',
      '안녕하세요, Clara 님.\n주문하신 트위스트락 200개는 금요일에 부산항에서 선적될 예정입니다. 도착까지 약 5주가 소요됩니다.',
      { isRead: false },
    ),
    letter(
      5.1,
      fiona,
      'Renewal of the terminal liability policy: updated schedule of insured equipment, revised deductibles for storm damage, and the declarations we need back from you by the end of the month',
      'Dear Clara,\nThe premium stays as it is, but the underwriter has raised the storm deductible from 10,000 to 15,000. Please check the equipment list; I believe the two new reach stackers are missing.',
      {
        tagIds: [SystemTag.FollowUp],
        files: [
          pdf('Policy schedule', 'Cranes 1 to 7', 'Reach stackers: 6'),
          pdf('Declaration form', 'Please sign and return.'),
        ],
      },
    ),
    letter(
      6.2,
      mei,
      '',
      'Here is the gate code for the visitors on Monday: ask at reception, it changed again.',
    ),
    letter(
      6.8,
      lukas,
      'Quay 4: concrete pour moved to next week',
      'The frost leaves us no choice. The overall schedule holds, because we can bring the cable ducts forward.',
      { isRead: false, folderId: ids.quay },
    ),
  ];
}
