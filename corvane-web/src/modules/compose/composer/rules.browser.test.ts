// biome-ignore-all lint/suspicious/noTemplateCurlyInString: that is how a merge writes fields.
import { type MailAttachment, MailAttachmentType } from 'corvane-core-sdk';
import { err, ok } from 'corvane-err-utils';
import { expect, it } from 'vitest';
import { generatePallDocLinkHtml } from '../body/generatePallDocLinkHtml.ts';
import { waitForPendingEditorChanges } from '../body/waitForPendingEditorChanges.ts';
import { createCertificateCheck } from '../options/smime/createCertificateCheck.ts';
import { buildSignatureHtml } from '../signatures/SignatureDropdown.tsx';
import {
  findMergeFields,
  getFirstIncorrectlyFormattedRecipientField,
  getMissingAttachments,
  getNewAddedRecipients,
} from './sendChecks.ts';

const users = (...emails: string[]) => emails.map((email) => ({ email, name: '' }));
const parse = (html: string) => new DOMParser().parseFromString(html, 'text/html').body;

it('finds new recipients field by field, comparing addresses exactly', () => {
  const added = getNewAddedRecipients(
    { toRecipients: users('a@x.example') },
    { toRecipients: users('a@x.example', 'A@x.example'), ccRecipients: users('a@x.example') },
  );
  expect(added).toEqual({
    toRecipients: users('A@x.example'),
    ccRecipients: users('a@x.example'),
    bccRecipients: [],
  });
});

it('names the first field with an invalid address, and accepts a very long one', () => {
  const toRecipients = users(`${'group'.repeat(60)}@x.example`);
  const lists = { toRecipients, ccRecipients: users('ann'), bccRecipients: users('bo@') };
  expect(getFirstIncorrectlyFormattedRecipientField(lists)).toBe('cc');
});

it('finds the merge fields that a mail would be sent with, but not those that it quotes', () => {
  const content =
    '<div>Dear <span>${First name}</span>, run <code>${HOME}</code></div>' +
    '<blockquote class="corvane-quote">Dear ${Last name}</blockquote>';
  const subject = 'For ${Company}, at 5 $ {each}';
  expect(findMergeFields({ subject, body: { contentType: 'html', content } })).toEqual([
    '${Company}',
    '${First name}',
  ]);
});

it('counts equal attachments, and always misses a file that has no key', () => {
  const type = MailAttachmentType.TemporaryNormalAttachment;
  const uploaded: MailAttachment = { type, tempUrl: 'one', filename: 'a', size: 1 };
  const local: MailAttachment = {
    type: MailAttachmentType.FileAttachment,
    file: new File([], 'b'),
  };
  expect(getMissingAttachments([uploaded, uploaded, local], [uploaded, local])).toEqual([
    uploaded,
    local,
  ]);
});

it.each([
  ['no cut fails', [true, true], true],
  ['a cut fails during the uploads', [false, true], false],
  ['a cut starts during the uploads and fails', [true, false], false],
])('goes on after the editor only if %s', async (_name, cuts, expected) => {
  const waitForPendingCut = async () => cuts.shift() ?? true;
  const editorRef = { current: { getContent: () => '', waitForPendingCut } };
  expect(await waitForPendingEditorChanges(editorRef)).toBe(expected);
});

it('requests a certificate once, and again after an error or on demand', async () => {
  const requests: string[][] = [];
  const failure = err({ code: 'TIMEOUT', reason: 'slow' } as const);
  const check = createCertificateCheck(async (emails) => {
    requests.push(emails);
    return ok(emails.map((email) => (email === 'flaky' ? failure : ok({ detail: {} }))));
  });
  await check(['ann', 'flaky', 'ann']);
  await check(['ann', 'flaky', 'bo']);
  await check(['bo']);
  await check(['ann', 'bo']);
  await check(['ann', 'bo'], { ignoreCache: true });
  expect(requests).toEqual([['ann', 'flaky'], ['flaky', 'bo'], [], ['ann'], ['ann', 'bo']]);
});

it('keeps a quoted font name in the line above a signature', () => {
  const body = parse(buildSignatureHtml('<b>Clara</b>', { family: '"Gill Sans", serif' }));
  expect(body.querySelector('div')?.style.fontFamily).toBe('"Gill Sans", serif');
  expect(body.querySelector('.corvane-signature')?.innerHTML).toBe('<b>Clara</b>');
});

it('escapes the title and the URLs of a document link', () => {
  const link = { url: 'https://docs.example/?a="b"', title: '<R&D>', iconUrl: 'x" onerror="y' };
  const body = parse(generatePallDocLinkHtml([link]));
  expect(body.textContent).toBe('\u00a0 <R&D>\u00a0');
  expect(body.querySelector('a')?.getAttribute('href')).toBe(link.url);
  expect(body.querySelector('[onerror]')).toBeNull();
});
