import { SystemFolder } from '../../mailbox/folders.ts';
import { clara, ruth } from '../people.ts';
import type { SampleMail } from '../SampleMail.ts';

/** Its author wants it light in every theme: the colours of the table carry meaning. */
export const onlyLight: SampleMail = {
  folderId: SystemFolder.Inbox,
  from: ruth,
  to: [clara],
  subject: 'Colour samples for the new containers',
  hoursAgo: 50,
  body: `<html style="color-scheme: only light"><head><meta name="color-scheme" content="only light"></head>
    <body style="background:#ffffff;color:#222222;font-family:Arial,sans-serif">
    <p>Dear Clara,</p><p>these are the three paints that pass the salt test. Please judge them on white.</p>
    <table cellpadding="18" style="color:#ffffff;font-weight:bold">
      <tr><td bgcolor="#0b4f6c">Harbour 12</td><td bgcolor="#b5452b">Signal 4</td><td bgcolor="#3c6e47">Pine 7</td></tr>
      <tr style="color:#222222"><td>3.20 per m²</td><td>3.45 per m²</td><td>3.10 per m²</td></tr>
    </table><p>Kind regards<br>Ruth Okafor<br>Brightwell &amp; Sons</p></body></html>`,
};
