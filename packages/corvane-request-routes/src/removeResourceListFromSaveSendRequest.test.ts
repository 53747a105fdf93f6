import { expect, it } from 'vitest';
import { removeResourceListFromSaveSendRequest } from './index.ts';

it.each([
  ['{"id":"1","resourceList":[{"id":"a"}]}', '{"id":"1"}'],
  ['{"id":"1"', '{"id":"1"'],
])('makes %s to %s', (mailJsonData, expected) => {
  const request = { mailJsonData, action: 'save' };
  expect(removeResourceListFromSaveSendRequest(request)).toEqual({
    mailJsonData: expected,
    action: 'save',
  });
});
