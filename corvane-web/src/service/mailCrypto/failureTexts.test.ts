/*
 * Checks that each failure code of the SDK has a text; a failing run lists those without one.
 */
import { KeyFailureCode } from 'corvane-olym-crypto-sdk';
import { expect, it } from 'vitest';
import { mailCryptoFailureTexts } from './failureTexts.ts';

it('has a text for whatever the security middleware reports', () => {
  const codes = Object.values(KeyFailureCode);
  expect(codes.filter((code) => !mailCryptoFailureTexts[code])).toEqual([]);
});
