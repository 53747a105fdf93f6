/*
 * Checks version ranges by themselves, then the two ways of reading a whole ability table.
 */
import { expect, it } from 'vitest';
import {
  calculateServerAbilityValues,
  compareVersionRange,
  createCheckServerAbilityFunction,
} from './index.ts';

const serverVersionAbilityConfig = { push: ['5.0.0'], legacy: ['4.0', '5.3.0'] } as const;

// A beta comes before its release, and parts compare as numbers, so 5.10 is above 5.9.0. An empty
// maximum means no upper limit.
it.each([
  ['4.9.9', ['5.0.0'], false],
  ['5.0.0-beta', ['5.0.0'], false],
  ['5.0.0', ['5.0.0'], true],
  ['5.10', ['5.9.0', ''], true],
  ['5.3.0', ['5.0.0', '5.3.0'], true],
  ['5.3.1', ['5.0.0', '5.3.0'], false],
] as const)('compares %s with %j', (version, range, isInRange) => {
  expect(compareVersionRange(version, range)).toBe(isInRange);
});

it('returns which abilities a server has', () => {
  const check = createCheckServerAbilityFunction({ version: '5.4.0', serverVersionAbilityConfig });
  // toString is inherited by every plain object, so only the own-property check keeps it from
  // counting as an ability.
  expect(['push', 'legacy', 'other', 'toString'].map(check)).toEqual([
    true,
    false,
    undefined,
    undefined,
  ]);
  const abilitiesOf = (version?: string) =>
    calculateServerAbilityValues({ version, serverVersionAbilityConfig });
  expect(abilitiesOf('5.1.0')).toEqual({ push: true, legacy: true });
  // These are caught before any comparison, which would throw for a text like 'latest'.
  for (const version of [undefined, '', 'latest']) {
    expect(abilitiesOf(version)).toEqual({ push: false, legacy: false });
  }
});
