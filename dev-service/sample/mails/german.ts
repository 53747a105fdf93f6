import { SystemFolder } from '../../mailbox/folders.ts';
import { clara } from '../people.ts';
import type { SampleMail } from '../SampleMail.ts';

/** A mail to try translation and the table tools on. */
export const german: SampleMail = {
  folderId: SystemFolder.Inbox,
  from: { name: 'Anke Brandt', email: 'a.brandt@alster-reederei.example' },
  to: [clara],
  subject: 'Neue Ankunftszeit der MS Alster',
  hoursAgo: 52,
  isRead: true,
  body: `<p>Guten Tag,</p>
    <p>das Schiff ist wegen des Sturms verspätet und wird erst am Donnerstag anlegen.</p>
    <p>Bitte bestätigen Sie uns die Ladung und den Liegeplatz:</p>
    <table border="1" cellpadding="6" style="border-collapse:collapse;border-color:#c9ced6">
      <tr style="background:#eef1f6"><th>Liegeplatz</th><th>Ladung</th><th>Anzahl</th></tr>
      <tr><td rowspan="2">4</td><td>Kühlcontainer</td><td align="right">86</td></tr>
      <tr><td>Leercontainer</td><td align="right">140</td></tr>
      <tr><td>7</td><td>Leercontainer</td><td align="right">52</td></tr>
    </table>
    <p>Mit freundlichen Grüßen</p>`,
};
