import { expect, it } from 'vitest';
import {
  buildDisplayNameOptions,
  convertFormValuesToSaveContactParams,
  getUsualOptionIndex,
} from '../contacts/contactFormValues.ts';
import { convertCorVaneDateStringToDate } from '../contacts/storedContact.ts';
import { getImportProgress } from '../transfer/importProgress.ts';
import { getValidContactDetailExtraInfo, toModuleRouterState } from './peopleRoute.ts';

it.each([
  [{ navType: 'mail-group', listId: 'foo', extraInfo: 'x' }, ['mail-group', 'manage']],
  [{ navType: 'meeting-room', listId: '7' }, ['recent-recipients', '0']],
  [{}, ['recent-recipients', '0']],
  [{ navType: 'vip-contacts', listId: '7' }, ['vip-contacts', '0']],
  [{ navType: 'contacts' }, ['contacts', '100000004']],
  [{ navType: 'contacts', listId: '' }, ['contacts', '']],
  [{ navType: 'directory', extraInfo: 'edit' }, ['directory', '0']],
])('turns the state %j into a valid route', (state, [navType, listId]) => {
  expect(toModuleRouterState({ ...state, detailId: 'a' })).toEqual({
    navType,
    listId,
    detailId: 'a',
  });
});

it.each([
  ['edit', 'edit'],
  ['{"addr":"a@b.example","name":"Ann"}', { addr: 'a@b.example', name: 'Ann' }],
  ['{"addr":"a@b.example","name":1}', { addr: 'a@b.example' }],
  ...['{"addr":"ann"}', 'null', '1', '[]', '{'].map((text): [string, undefined] => [
    text,
    undefined,
  ]),
])('reads the extra information %s', (text, expected) => {
  expect(getValidContactDetailExtraInfo(text)).toEqual(expected);
});

it.each([
  ['Ann', 'Lee', ['AnnLee', 'Ann Lee', 'Ann, Lee', 'LeeAnn', 'Lee Ann', 'Lee, Ann']],
  ['Ann', '', ['Ann']],
  ['Bo', 'Bo', ['BoBo', 'Bo Bo', 'Bo, Bo']],
])('offers display names for %s %s', (firstName, lastName, options) => {
  expect(buildDisplayNameOptions({ firstName, lastName })).toEqual(options);
});

it.each([
  ['en', 'Ann', 'Lee', 'Ann Lee'],
  ['en', '安', '李', '李安'],
  ['ko_KR', '민준', '김', '김민준'],
  ['zh_CN', 'Ann', 'Lee', 'Ann Lee'],
  ['vi_VN', 'An', 'Nguyễn', 'Nguyễn An'],
])('suggests, in %s, for %s and %s the name %s', (language, firstName, lastName, expected) => {
  const names = { firstName, lastName };
  expect(buildDisplayNameOptions(names)[getUsualOptionIndex(names, language)]).toBe(expected);
});

it('stores dates with months from 1, and reads only such records back', () => {
  const saved = convertFormValuesToSaveContactParams({ birthday: '2024-05-07' });
  expect(saved.extraFields).toEqual({ birthday: { y: 2024, m: 5, d: 7 } });
  expect(saved.tagIds).toEqual(['100000000']);
  const texts = ['{"y":2024,"m":5,"d":7}', '{"y":2024,"m":"5","d":7}', 'May', 'null', ''];
  const read = texts.map((text) => convertCorVaneDateStringToDate(text)?.format('YYYY-MM-DD'));
  expect(read).toEqual(['2024-05-07', undefined, undefined, undefined, undefined]);
});

it.each([
  [3, 7, false, 42, 0],
  [29, 100, false, 29, 26],
  [2, 7, true, 100, 0],
  [0, 0, false, 0, 0],
])('reports %i of %i imported contacts', (done, total, isComplete, percent, successCount) => {
  const failedItems = Array(3).fill({ name: '', email: '', message: '' });
  const taskResult = { phase: 'Operating', operateTaskResult: { failedItems } } as const;
  const progress = getImportProgress({ taskResult, total, done }, isComplete);
  expect(progress).toMatchObject({ percent, successCount });
});
