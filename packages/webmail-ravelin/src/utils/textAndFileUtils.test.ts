import { expect, test } from 'vitest';
import { createClass } from '../class/createClass.ts';
import { Deferred } from '../deferred/Deferred.ts';
import { FlowDeferred } from '../deferred/FlowDeferred.ts';
import { buildImageUrl, editorLoadBeacon, getLocationPath } from '../log/sendEditorLoadBeacon.ts';
import { fileUtils } from './fileUtils.ts';
import { isValidAtDomain, isValidDomain, truncateMiddle } from './textUtils.ts';

test('texts are shortened in the middle', () => {
  expect(truncateMiddle('a'.repeat(20))).toHaveLength(20);
  expect(truncateMiddle('abcdefghijklmnopqrstu')).toBe('abcdefghij...lmnopqrstu');
  expect(truncateMiddle('abcdefgh', 7)).toBe('abc...fgh');
});

test('file names and sizes', () => {
  const sizes = [0, 1, 1024, 2560, 1_048_575, 1_048_576, 1_073_741_824];
  expect(sizes.map((size) => fileUtils.formatFileSize(size))).toEqual([
    '0KB',
    '1KB',
    '1KB',
    '3KB',
    '1024KB',
    '1MB',
    '1GB',
  ]);
  expect(fileUtils.formatFileSize(1536, 1)).toBe('1.5KB');
  const names = ['Photo.JPG', 'archive.tar.gz', 'README', 'ends.', '.profile'];
  expect(names.map((name) => fileUtils.getFileExtName(name))).toEqual([
    'jpg',
    'gz',
    '',
    '',
    'profile',
  ]);
});

test('domains', () => {
  const valid = ['a.b', 'mail-1.host_x.org', 'a.b/c'];
  const invalid = ['', 'a', '.a', 'a..b', 'a.b.', 'a .b', 'a.b:80', 'ä.b'];
  expect([...valid, ...invalid].filter(isValidDomain)).toEqual(valid);
  expect([' @a.b ', 'a.b', '@'].map(isValidAtDomain)).toEqual([true, false, false]);
});

test('the beacon counts real pages only, and without their query', () => {
  const pages = [
    'https://mail.example.com/compose?id=1#top',
    'https://mail.example.com:8443/',
    'http://localhost/',
    'https://pre.example.com/',
  ];
  expect(pages.map(getLocationPath)).toEqual([
    'https://mail.example.com/compose',
    undefined,
    undefined,
    undefined,
  ]);
  editorLoadBeacon.endpoint = 'http://127.0.0.1/r.png';
  const { searchParams } = new URL(buildImageUrl('https://mail.example.com/a&b'));
  editorLoadBeacon.endpoint = '';
  expect([...searchParams.keys()].join(' ')).toBe(
    'uid userNick times _t tag type category key sampling pos',
  );
  expect(searchParams.get('key')).toBe('https://mail.example.com/a&b');
});

test('steps of a flow run in order, whatever comes of them, until the owner is disposed', () => {
  class Owner extends createClass({ Implements: [FlowDeferred] }) {}
  const owner = new Owner();
  const ran: unknown[] = [];
  const first = new Deferred<string>();
  owner.createFlowDeferred(() => first, 'a');
  owner.createFlowDeferred((previous) => ran.push(previous), 'a');
  owner.createFlowDeferred(() => ran.push('other flow'), 'b');
  expect(ran).toEqual(['other flow']);
  first.reject('failed');
  expect(ran).toEqual(['other flow', 'failed']);

  const blocking = new Deferred({ cfg_disable_cancel: true });
  owner.createFlowDeferred(() => blocking);
  const waiting = owner.createFlowDeferred(() => ran.push('too late'));
  owner.createFlowDeferred(() => ran.push('too late'));
  const single = owner.processSingleDeferred(new Deferred());
  owner.processSingleDeferred(new Deferred());
  expect(single.isRejected()).toBe(true);
  owner.dispose();
  blocking.resolve();
  expect([waiting.isRejected(), ran.length]).toEqual([true, 2]);
});
