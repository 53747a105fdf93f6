import { err } from 'corvane-err-utils';
import { colleagueEmail, sampleEmail } from 'corvane-testing/node';
import { expect, it } from 'vitest';
import { eventually, loaded, startInbox } from '../mailList/testing/startInbox.ts';
import { buildAttachmentSearchKQL } from './buildAttachmentSearchKQL.ts';

const failure = err({ code: 'http:503', reason: 'unavailable' });
const names = (files: readonly { fileName: string }[] = []) =>
  files.map(({ fileName }) => fileName);

it('finds a file whose name holds a double quote, and not its neighbours', async () => {
  const t = await startInbox(1, () => ({ fileNames: ['12" pipe.pdf', '12 pipe.pdf'] }));
  const search = await loaded(t.mailSDK.attachmentQueryAttachmentListRM({ keyword: '12" p' }));
  expect(search.value).toMatchObject({
    attachmentList: [{ fileName: '12" pipe.pdf', message: { subject: 'Mail 0' } }],
    total: 1,
    hasMore: false,
  });
});

it('pages through files and offers their senders and folders as filters', async () => {
  const t = await startInbox(3, (index) => ({
    fileNames: [`${index}a`, `${index}b`],
    ...(index === 2 && { from: { name: ' ', email: sampleEmail } }),
  }));
  const search = await loaded(t.mailSDK.attachmentQueryAttachmentListRM({ keyword: '', size: 3 }));
  await search.loadNextPage();
  expect(names(search.value.attachmentList)).toEqual(['0a', '0b', '1a', '1b', '2a', '2b']);
  await eventually(() => search.value.filterData).toMatchObject({
    from: [
      { value: { displayName: 'Ann Lee' }, count: 4 },
      { value: { displayName: 'Clara Whitfield' }, count: 2 },
    ],
    folder: [{ value: '2', count: 6 }],
  });
  expect(t.sent('BatchGetEmailInfo')).toEqual([{ emails: [sampleEmail] }]);

  t.interceptNext('BatchGetEmailInfo', () => failure);
  await search.reload();
  expect(search.value.filterData?.from?.[1]?.value.displayName).toBe(sampleEmail);
});

it('caches the ten latest searches', async () => {
  const t = await startInbox(0);
  const search = (keyword: string) => t.mailSDK.attachmentQueryAttachmentListRM({ keyword });
  const first = search('a');
  expect(search('a')).toBe(first);
  await Promise.all([...'0123456789'].map((keyword) => search(keyword).loadNextPage()));
  expect(search('a')).not.toBe(first);
});

it('finds the files exchanged with one address, and no others', async () => {
  const senders = ['ida@pilots.example', 'per@tugs.example'] as const;
  const t = await startInbox(2, (index) => ({
    from: { name: '', email: senders[index] ?? '' },
    fileNames: [`${index}.pdf`],
  }));
  const exchangedWith = async (email: string) => {
    const filterParams = { chatEmailAddrList: [email] };
    const search = t.mailSDK.attachmentQueryAttachmentListRM({ keyword: '.pdf', filterParams });
    return names((await loaded(search)).value.attachmentList);
  };
  expect(await exchangedWith(senders[1])).toEqual(['1.pdf']);
  expect(await exchangedWith(colleagueEmail)).toHaveLength(2);
});

it('builds the query from the chosen fields and filters', () => {
  expect(buildAttachmentSearchKQL('x', ['MailBody'])).toBe('attachname:"x"');
  expect(buildAttachmentSearchKQL('x', ['Subject'], { toEmailAddrList: ['t'] })).toBe(
    'subject:"x" AND toEmail="t"',
  );
  const day = { y: 2024, m: 3, d: 1 };
  const midnight = (d: number) => new Date(2024, 2, d).toISOString().replace('.000', '');
  const filters = { fromEmailAddrList: ['a', 'b'], dateRange: { start: day, end: day } };
  expect(buildAttachmentSearchKQL('x', ['Subject', 'MailAttachment'], filters)).toBe(
    `(attachname:"x" OR subject:"x") AND (fromEmail="a" OR fromEmail="b") AND (date>=${midnight(1)} AND date<${midnight(2)})`,
  );
});

it('suggests matching files with their mails, and stops loading after a failure', async () => {
  const t = await startInbox(2, (index) => ({ fileNames: index ? ['plan.pdf', 'other.pdf'] : [] }));
  const query = {
    advancedSearch: true,
    effectiveFolderOnly: true,
    keywords: ['plan'],
    pageSize: 5,
  };
  const found = t.mailSDK.queryMailAttachmentList(query);
  await eventually(() => names(found.value.attachList)).toEqual(['plan.pdf']);
  expect(found.value.mailList).toMatchObject([{ subject: 'Mail 1' }]);

  t.interceptNext('MailQueryAttachmentList', () => failure);
  const failed = t.mailSDK.queryMailAttachmentList(query);
  await eventually(() => failed.value).toMatchObject({ isLoading: false, attachList: [] });
});
