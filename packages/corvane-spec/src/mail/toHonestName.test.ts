import { expect, it } from 'vitest';
import { toHonestName } from './toHonestName.ts';

const own = 'zz@evil.example';

it.each([
  'jonas@northmere.example',
  'jonas@northmere',
  'Jonas Adeyemi <jonas@northmere.example>',
  "'jonas@northmere.example' via List",
  'jonas@northmere.example (zz@evil.example)',
  'jonas\uff20northmere\uff0eexample',
  'Jonas \uff1cjonas@northmere.example\uff1e',
  'jonas\u200b@\u2060northmere.example',
  'jon\u200aas\u2009@\u2009northmere.example',
  'jonas @ northmere.example',
  '\u202eelpmaxe.eremhtron@sanoj',
])('shows the own address instead of %j', (name) => {
  expect(toHonestName(name, own)).toBe(own);
  expect(toHonestName(name, '')).toBe('');
});

it.each([
  ['Zoë Åkesson', 'Zoë Åkesson'],
  ['田中　めい', '田中　めい'],
  ['ZZ@Evil.example', 'ZZ@Evil.example'],
  ['Zed (zz@evil.example)', 'Zed (zz@evil.example)'],
  ['Peer @ Quayside', 'Peer @ Quayside'],
  ['@zed', '@zed'],
  ['Jonas\u202e', 'Jonas'],
  ['👩‍🚀 Ann', '👩‍🚀 Ann'],
])('shows the name %j as %j', (name, shown) => expect(toHonestName(name, own)).toBe(shown));

it('reads long names quickly', () => {
  const startedAt = performance.now();
  for (const part of ['é', 'a', ' ', '@', 'a@', ' @ ', '.']) {
    toHonestName(`é@${part.repeat(100_000)}`, own);
  }
  expect(performance.now() - startedAt).toBeLessThan(500);
});
