import type { Page } from 'playwright-core';
import type { EditorKind } from '../editor/editorPage.ts';
import { typedLetter } from './compareLayouts.ts';

declare global {
  /** The bodies that a forward of a mail and a copy of it start with. */
  var quoteAndCopy: (html: string) => { quoted: string; copied: string };
  /** The body that a stored draft starts with. */
  var openDraft: (html: string) => string;
}

export const quotingSource = `
  import { getMailBodyWithQuotes, toEditableHtml } from 'corvane-core-sdk';
  import { createMailParser } from 'corvane-core-sdk/dom';

  const header = {
    from: { name: 'Jonas Adeyemi', email: 'jonas@example.test' },
    to: [{ name: 'Ida Lindqvist', email: 'ida@example.test' }],
    cc: [],
    sendTime: 'Tuesday',
    subject: 'Offer',
  };
  const text = { from: 'From: ', to: 'To: ', cc: 'Cc: ', sendTime: 'Sent: ', subject: 'Subject: ' };
  const htmlParser = createMailParser(location.origin);
  globalThis.openDraft = (html) => toEditableHtml(html, htmlParser);
  globalThis.quoteAndCopy = (html) => {
    const data = { quotedMailBody: { content: html, html: true }, quotedHeaderInfo: header };
    return {
      quoted: getMailBodyWithQuotes(data, text, undefined, htmlParser),
      copied: openDraft(html),
    };
  };
`;

interface Writing {
  editor: EditorKind;
  isReply?: boolean;
  /** Where something is typed: above the mail, or in it. */
  typeAt: 'start' | 'end';
}

/** Opens a body in the compose editor, types into it and returns what would be sent. */
export async function write(page: Page, html: string, { editor, isReply, typeAt }: Writing) {
  await page.evaluate(({ body, isFolded, kind }) => mountEditor(body, isFolded, kind), {
    body: html,
    isFolded: isReply ?? false,
    kind: editor,
  });
  if (typeAt === 'end') {
    await page.keyboard.press('Control+End');
    await page.keyboard.press('Enter');
  }
  await page.keyboard.type(typedLetter);
  if (typeAt === 'start') {
    // Another line, in bold, makes the newer editor go over its whole content.
    await page.keyboard.press('Enter');
    await page.keyboard.press('Control+B');
    await page.keyboard.type(typedLetter);
  }
  return page.evaluate(() => editorHandle.getContent());
}

/** Each way to pass a mail on. Returns what is sent. */
export const ways: Record<
  string,
  (page: Page, mail: ReturnType<typeof quoteAndCopy>, editor: EditorKind) => Promise<string>
> = {
  reply: (page, { quoted }, editor) =>
    write(page, quoted, { editor, typeAt: 'start', isReply: true }),
  forward: (page, { quoted }, editor) => write(page, quoted, { editor, typeAt: 'start' }),
  async 'draft opened again'(page, { quoted }, editor) {
    let draft = quoted;
    for (let round = 0; round < 3; round++) {
      const other = editor === 'newer' ? 'classic' : 'newer';
      draft = await write(page, draft, { editor: round === 1 ? other : editor, typeAt: 'start' });
      draft = await page.evaluate((stored) => openDraft(stored), draft);
    }
    return draft;
  },
  'edited forward': (page, { quoted }, editor) => write(page, quoted, { editor, typeAt: 'end' }),
  'edited as new': (page, { copied }, editor) => write(page, copied, { editor, typeAt: 'end' }),
};
