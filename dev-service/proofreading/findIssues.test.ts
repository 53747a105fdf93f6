/*
 * Tests the proofreading rules from both sides: sentences with mistakes have to come out
 * corrected, and correct sentences that resemble mistakes have to come out unchanged. Both kinds
 * go through correct, which applies the reported issues to the text, so positions and replacements
 * are tested together.
 */
import { expect, it } from 'vitest';
import { findIssues } from './findIssues.ts';

function correct(text: string): string {
  const range = { start: 0, end: text.length };
  // Goes from the last issue to the first, because a correction of another length shifts the text
  // behind it. This relies on findIssues returning issues sorted by start and without overlaps.
  return findIssues({ blockId: 'a', blockHash: 'a', text, range }).reduceRight(
    (corrected, { start, end, correction }) =>
      corrected.slice(0, start) + correction + corrected.slice(end),
    text,
  );
}

it.each([
  ['We should of sent a invoice to to them.', 'We should have sent an invoice to them.'],
  [
    'I have question: she don’t know weather or not.',
    "I have a question: she doesn't know whether or not.",
  ],
  ['Your welcome, its a pleasure.', "You're welcome, it's a pleasure."],
  ['They was waiting since two weeks.', 'They were waiting for two weeks.'],
  ['I look forward to hear from you on monday.', 'I look forward to hearing from you on Monday.'],
  [
    'The two ship have arrived earlier then planned.',
    'The two ships have arrived earlier than planned.',
  ],
  ['In order to discuss about the informations.', 'To discuss the information.'],
  ['I didnt receive it, and it isnt to late.', "I didn't receive it, and it isn't too late."],
  ['We didn’t received one of the report.', 'We didn’t receive one of the reports.'],
])('corrects "%s"', (text, corrected) => {
  expect(correct(text)).toBe(corrected);
});

// These sentences come close to a pattern without being wrong, such as "had had" or "two email
// addresses". The last one needs the language check: read as English, its "a une" would become "an
// une".
it.each([
  'It had had a European unit for an hour, and that that was a one-off is a useful fact.',
  'Could he have called? I have a question, and it may have been your idea.',
  'These are the three ships; two weeks ago they were later than planned.',
  'You are going to like what it has to offer: an honest answer, a user, an MBA.',
  'This changes everything: two email addresses, a two week trip and one of the customer requests.',
  'Option A is sent to many customers in a EU country, with its clear and late reply, see you later then.',
  'I have problem reports from Saturday, and one of those is your right to a refund.',
  'Il y a une question, et nous avons le temps pour les deux navires.',
])('finds nothing wrong in "%s"', (text) => {
  expect(correct(text)).toBe(text);
});
