/*
 * Builds one sent mail together with a delivery record for each of its five recipients. The
 * outcomes are listed once and then given a common time.
 */
import { CorvaneMailSendStatus } from 'corvane-interface';
import { SystemFolder } from '../../mailbox/folders.ts';
import { clara, greta, jonas, mei, omar } from '../people.ts';
import type { SampleMail } from '../SampleMail.ts';

const hour = 60 * 60 * 1000;

/** A sent mail that fared differently at every recipient: read, unread, left the house, refused. */
export function trackedSent(now = Date.now()): SampleMail {
  // Used both as recipient and in the outcomes, so the refused delivery carries the very address
  // the mail was sent to.
  const gone = { name: 'Petra Lindqvist', email: 'petra.lindqvist@northmere.example' };
  const outcomes = [
    { recipient: jonas, status: CorvaneMailSendStatus.HasRead },
    { recipient: mei, status: CorvaneMailSendStatus.HasNotRead },
    { recipient: greta, status: CorvaneMailSendStatus.DeliveriedOutside },
    { recipient: omar, status: CorvaneMailSendStatus.DeliveriedOutside },
    { recipient: gone, status: CorvaneMailSendStatus.Rejected },
  ];
  // Every person in `to` and `cc` needs an entry in `outcomes`. The deliveries are dated 19 hours
  // back, one hour after the mail itself.
  return {
    folderId: SystemFolder.Sent,
    from: clara,
    to: [jonas, mei, gone],
    cc: [greta, omar],
    subject: 'Quay 4 closes on Thursday from 6 to 14 o’clock',
    hoursAgo: 20,
    isRead: true,
    deliveries: outcomes.map((outcome) => ({ ...outcome, time: now - 19 * hour })),
    headers: { 'x-tervix-mailtrack': JSON.stringify({ 'foreign-track': '1' }) },
    body: `<p>Dear all,</p><p>the crane inspection needs the whole quay. Ships for that morning go to quay 2;
      the list is unchanged otherwise.</p><p>Clara</p>`,
  };
}
