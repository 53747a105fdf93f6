import { expect, it } from 'vitest';
import { toHonestName } from './toHonestName.ts';

const own = 'zz@evil.example';

it.each([
  'jonas@northmere.example',
  'Jonas Adeyemi <jonas@northmere.example>',
  "'jonas@northmere.example' via List",
  'jonas@northmere.example (zz@evil.example)',
  'jonas\uff20northmere\uff0eexample',
  'Jonas \uff1cjonas@northmere.example\uff1e',
  'jonas\u200b@\u2060northmere.example',
  'jon\u200aas\u2009@\u2009northmere.example',
  'jonas @ northmere.example',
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
  ['Careers@Quayside', 'Careers@Quayside'],
  ['Jonas\u202e', 'Jonas'],
  ['\u202eelpmaxe.eremhtron@sanoj', 'elpmaxe.eremhtron@sanoj'],
  ['👩‍🚀 Ann', '👩‍🚀 Ann'],
])('shows the name %j as %j', (name, shown) => expect(toHonestName(name, own)).toBe(shown));
