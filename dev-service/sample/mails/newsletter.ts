/*
 * Builds a wide HTML newsletter around a picture that is computed rather than loaded. `newsletter`
 * asks `drawHarbour` for the image and attaches it under a content id that the body refers to. The
 * image is kept in module state after the first call, while the mail object around it is new each
 * time.
 */
import { SystemFolder } from '../../mailbox/folders.ts';
import { drawPicture } from '../drawPicture.ts';
import { clara, portline } from '../people.ts';
import type { SampleMail } from '../SampleMail.ts';

/**
 * Stays undefined until the first newsletter is built, so importing the module draws nothing.
 */
let harbour: Buffer | undefined;

/**
 * Hands out the same buffer on every call; a caller that wrote into it would change the picture in
 * all newsletters.
 */
function drawHarbour(): Buffer {
  harbour ??= drawPicture(600, 180, (x, y) => {
    // The sine moves the waterline between 0.61 and 0.63, which gives the sea a slightly wavy
    // edge.
    const isSea = y > 0.62 + Math.sin(x * 30) * 0.01;
    // `(x * 8) % 1` restarts at every eighth of x, and its first 6 percent become a crane: x =
    // 0.25 gives 0 and is one, x = 0.26 gives 0.08 and is not. Cranes reach from 0.2 down to the
    // waterline.
    const isCrane = !isSea && y > 0.2 && (x * 8) % 1 < 0.06;
    // The sky changes with y: at 0.5 it is 250, 184, 185.
    return isCrane ? [214, 90, 49] : isSea ? [24, 76, 120] : [250, 214 - y * 60, 165 + y * 40];
  });
  return harbour;
}

/** Many columns, and pictures of all three kinds: in the mail, on the service, on a stranger's server. */
export function newsletter(): SampleMail {
  // The attachment's `contentId` must equal what follows `cid:` in the first image, or that
  // picture stays empty. Likewise the link to `#forecast` needs the heading with that id.
  return {
    folderId: SystemFolder.Inbox,
    from: portline,
    to: [clara],
    subject: 'Portline Weekly: berth times fall for the third month',
    hoursAgo: 5,
    files: [{ name: 'harbour.png', content: drawHarbour(), contentId: 'harbour@portline.example' }],
    body: `<html><head><style>
    .lead { font-size: 17px; color: #33415c } td { vertical-align: top }
    @media (max-width: 480px) { .column { display: block; width: auto !important } }
  </style></head><body style="margin:0;background:#eef1f6">
  <table width="640" align="center" cellpadding="0" cellspacing="0" style="background:#fff;font-family:Georgia,serif">
    <tr><td colspan="2"><img src="cid:harbour@portline.example" width="640" alt="The harbour at dawn"></td></tr>
    <tr><td colspan="2" style="padding:24px">
      <h1 style="margin:0 0 8px">Berth times fall again</h1>
      <p class="lead">Ships waited 11.4 hours on average in the northern ports, two hours less than in spring.</p>
      <p><a href="#forecast">Jump to the forecast</a> or <a href="https://portline.example/weekly?edition=38&amp;from=mail">read it in the browser</a>.</p>
    </td></tr>
    <tr>
      <td class="column" width="50%" style="padding:0 24px 24px">
        <h3>Rail slots</h3><p>From October, two more night trains run to the inland terminal. Bookings open on Monday.</p>
      </td>
      <td class="column" width="50%" style="padding:0 24px 24px">
        <h3>Fuel</h3><p>Bunker prices rose by 3&nbsp;%. We expect them to stay there &ndash; storms permitting.</p>
        <img src="https://images.portline.example/fuel-chart.png" width="240" height="120" alt="Fuel prices">
      </td>
    </tr>
    <tr><td colspan="2" style="padding:24px;background:#f6f8fc">
      <h2 id="forecast">Forecast</h2>
      <p><img src="/pictures/forecast.png" width="480" alt="Expected calls per week"></p>
      <p>Questions? <a href="mailto:weekly@portline.example?subject=Forecast&amp;body=Dear%20editors,%0D%0A%0D%0AI%20have%20a%20question:">Write to the editors</a>.</p>
    </td></tr>
    <tr><td colspan="2" style="padding:16px 24px;font-size:12px;color:#778">You get this mail because you subscribed. <a href="https://portline.example/unsubscribe">Unsubscribe</a></td></tr>
  </table>
  <img src="https://track.portline.example/open.gif?id=8812" width="1" height="1" alt="">
  </body></html>`,
  };
}
