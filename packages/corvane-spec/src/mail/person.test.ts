import { expect, it } from 'vitest';
import { mailBoxToPerson, personToProfile, profileToPerson, toPeople } from './person.ts';

it.each([
  ['ann@x.example', 'Ann', 'Ann'],
  ['ann@x.example', '', 'ann'],
  ['"a@b"@x.example', '', '"a@b"'],
  ['@x.example', '', '@x.example'],
  ['Ann', '', 'Ann'],
  ['', '', ''],
])('shows %j with the name %j as %j', (email, name, displayName) => {
  expect(personToProfile({ email, name })).toEqual({
    email,
    name,
    displayEmail: email,
    displayName,
  });
});

it('keeps nothing but the name and the email address, whatever the record', () => {
  const ann = { name: '', email: 'ann@x.example' };
  expect(toPeople([{ ...ann, name: null, type: 'USER' } as object])).toEqual([ann]);
  expect(mailBoxToPerson({ addr: ann.email })).toEqual(ann);
  const profile = { ...ann, name: 'A.', displayName: '', displayEmail: ann.email };
  expect(profileToPerson(profile)).toEqual(ann);
});
