/*
 * Pins down exact stored forms and input checks of the messaging encoders: subjects, one-off entry
 * ids, conversation indexes and the message store. The first three compare whole values, so a
 * moved or resized field shows up at once.
 */
import { expect, it } from 'vitest';
import { createConversationIndex } from './conversationIndex.ts';
import { encodeUnicodeOutlookCompatibleMessageStore } from './messageStore.ts';
import { encodeSmtpEntryId } from './smtpEntryId.ts';
import { encodeSubject } from './subject.ts';

// The second character is the prefix length plus one: "Re: " has four characters and gives 5, no
// prefix gives 1. "Note: " has too many letters to count as a prefix, and of "AW: Re: " only the
// first is taken off.
it.each([
  ['Hello', '\u0001\u0001Hello', 'Hello'],
  ['Re: Hello', '\u0001\u0005Re: Hello', 'Hello'],
  ['AW: Re: Hello', '\u0001\u0005AW: Re: Hello', 'Re: Hello'],
  ['Note: Hello', '\u0001\u0001Note: Hello', 'Note: Hello'],
  ['', '', ''],
])('the subject %j is stored with the length of its reply prefix', (subject, stored, topic) => {
  expect(encodeSubject(subject)).toEqual({ stored, topic });
});

it('encodes an address as an id that needs no address book', () => {
  const id = Buffer.from(encodeSmtpEntryId({ name: 'A', emailAddress: 'b@c' })).toString('hex');
  expect(id).toBe(
    '00000000812b1fa4bea310199d6e00dd010f540200000180' +
      '41000000' +
      '53004d00540050000000' +
      '6200400063000000',
  );
});

it('gives each mail its own place among conversations', () => {
  // The key bytes 0c 0d 0e 0f come out as 08 0d 0f 0f, which is their XOR with node id 0x10004 in
  // little-endian order, 04 00 01 00.
  const storeKey = Uint8Array.from({ length: 16 }, (_, i) => i);
  const index = createConversationIndex(
    { createdAt: 0x01d321c5c2dc64een, nodeId: 0x10004 },
    storeKey,
  );
  expect(index.toString('hex')).toBe('01d321c5c2dc000102030405060708090a0b080d0f0f');
});

it.each([
  [{}, /^ok$/],
  [{ recordKey: new Uint8Array(15) }, /exactly 16 bytes/],
  [{ deletedItemsFolderNodeId: 0x8043 }, /^Deleted Items .+ type 0x02$/],
  [{ finderFolderNodeId: 2 ** 32 + 2 }, /^Finder .+ type 0x02 or 0x03$/],
  [{ displayName: 'a\0' }, /NUL/],
])('checks the input of the message store (%#)', (changes, reason) => {
  const store = encodeUnicodeOutlookCompatibleMessageStore({
    displayName: 'Test',
    recordKey: new Uint8Array(16),
    deletedItemsFolderNodeId: 0x8062,
    finderFolderNodeId: 0x8043,
    ...changes,
  });
  expect(store.isErr() ? store.value.reason : 'ok').toMatch(reason);
});
