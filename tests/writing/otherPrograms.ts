import type { Page } from 'playwright-core';

/** What other programs put on the clipboard, and the text that a reader sees of it. */
const clipboards = {
  'word processor': {
    shown: 'Report for May\nfirst\nsecond',
    html: `<html xmlns:o="urn:schemas-microsoft-com:office:office" xmlns:w="urn:schemas-microsoft-com:office:word"><head><meta name=ProgId content=Word.Document><style><!-- p.MsoNormal { margin: 0 } --></style></head><body lang=EN-GB>
<!--StartFragment--><p class=MsoNormal><b>Report</b> for
May<o:p></o:p></p><p class=MsoListParagraph style='margin-left:36.0pt;text-indent:-18.0pt;mso-list:l0 level1 lfo1'><![if !supportLists]><span style='font-family:Symbol;mso-list:Ignore'>·<span style='font:7.0pt "Times New Roman"'>&nbsp;&nbsp;&nbsp; </span></span><![endif]>first<o:p></o:p></p><p class=MsoListParagraph style='margin-left:36.0pt;text-indent:-18.0pt;mso-list:l0 level1 lfo1'><![if !supportLists]><span style='font-family:Symbol;mso-list:Ignore'>·<span style='font:7.0pt "Times New Roman"'>&nbsp;&nbsp;&nbsp; </span></span><![endif]>second<o:p></o:p></p><!--EndFragment--></body></html>`,
  },
  spreadsheet: {
    shown: 'May\n12\nJune\n15',
    html: `<html xmlns:x="urn:schemas-microsoft-com:office:excel"><head><meta name=ProgId content=Excel.Sheet><style><!-- td { white-space: nowrap } .xl65 { text-align: right } --></style></head><body>
<table border=0 cellpadding=0 cellspacing=0 width=128><!--StartFragment--> <col width=64 span=2>
 <tr height=20> <td height=20 width=64>May</td> <td class=xl65 width=64>12</td> </tr>
 <tr height=20> <td height=20>June</td> <td class=xl65>15</td> </tr><!--EndFragment--></table></body></html>`,
  },
  'web page': {
    shown: 'News\nRead the plan today.\nfirst\nsecond',
    html: `<meta charset='utf-8'><h2 style="margin: 8px 0; color: rgb(20, 20, 20)">News</h2><p style="display: inline !important">Read <a href="https://example.test/plan">the plan</a> today.</p><ul><li>first</li><li>second</li></ul>`,
  },
};

export type Program = keyof typeof clipboards;
export const programs = Object.keys(clipboards) as Program[];

export const readCopied = (program: Program): string => clipboards[program].shown;

/** Puts on the clipboard what the program would copy. */
export async function copyFrom(page: Page, program: Program): Promise<void> {
  const { html, shown } = clipboards[program];
  await page.evaluate(
    (formats) =>
      window.addEventListener(
        'copy',
        (event) => {
          event.preventDefault();
          event.stopImmediatePropagation();
          for (const [type, data] of formats) event.clipboardData?.setData(type, data);
        },
        { capture: true, once: true },
      ),
    [
      ['text/html', html],
      ['text/plain', shown],
    ] as const,
  );
  await page.keyboard.press('Control+c');
}
