import { describe, expect, it } from 'vitest';
import { getEditedText, readPastedMailboxes, readTypedMailboxes } from './readMailboxes.ts';

const show = (mailboxes: { addr: string; name: string }[] | undefined) =>
  mailboxes?.map(({ addr, name }) => `${name}|${addr}`);

describe('pasted text', () => {
  it.each([
    ['ann@x.example，Bob <bob@x.example>', ['ann|ann@x.example', 'Bob|bob@x.example']],
    [' ann@x.example\r\n', ['ann|ann@x.example']],
    ['everybody, nobody', ['|everybody', '|nobody']],
    [
      '"Lee, Ann" <ann@x.example>\tR&D <rd@x.example>',
      ['Lee, Ann|ann@x.example', 'R&D|rd@x.example'],
    ],
    ['Team: ann@x.example, bob@x.example;', ['ann|ann@x.example', 'bob|bob@x.example']],
    ['everybody', undefined],
    [' , ', undefined],
  ])('%j is taken as recipients or left as text', (text, mailboxes) => {
    expect(show(readPastedMailboxes(text, {}))).toEqual(mailboxes);
  });

  it.each([
    ['ann@x.example', ['A|ann@x.example']],
    ['ann', undefined],
    ['ann bob', ['A|ann', 'A|bob']],
  ])('%j goes through the parser that the field is given', (text, mailboxes) => {
    const parseInput = (input: string) => input.split(' ').map((addr) => ({ addr, name: 'A' }));
    expect(show(readPastedMailboxes(text, { parseInput }))).toEqual(mailboxes);
  });
});

describe('typed text', () => {
  it.each([
    [' ', []],
    ['ann@x.example; bob@x.example', ['ann|ann@x.example', 'bob|bob@x.example']],
    ['ann@x.example，bob@x.example', ['ann|ann@x.example', 'bob|bob@x.example']],
    ['Lee, Ann', ['|Lee, Ann']],
  ])('%j is read as addresses, or kept whole', (text, mailboxes) => {
    expect(show(readTypedMailboxes(text, {}))).toEqual(mailboxes);
  });

  it.each([
    [{ addr: 'ann@x.example', name: 'ann' }, 'ann@x.example'],
    [{ addr: 'ann@x.example', name: 'Lee, Ann' }, '"Lee, Ann"<ann@x.example>'],
    [{ addr: 'everybody', name: '' }, 'everybody'],
  ])('%j is edited as %j and comes back as it was', (mailbox, text) => {
    expect(getEditedText(mailbox)).toBe(text);
    expect(readTypedMailboxes(text, {}, mailbox)).toEqual([mailbox]);
  });
});
