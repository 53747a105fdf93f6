/*
 * Turns a short request into mail text by trying three sources in turn: a stored example for the
 * exact prompt, a template whose pattern fits the cleaned-up request, and a general letter that
 * quotes the request. `variant` chooses between the templates of a kind, while the other two
 * sources vary by an extra closing sentence. An empty result means that there was nothing to write
 * about.
 */
import type { Say } from '../texts/say.ts';
import exampleMails from './exampleMails.json' with { type: 'json' };
import { capitalise } from './readMail.ts';

/** What the client suggests to write, in the languages that this file doesn't read. */
const mailsByRequest: ReadonlyMap<string, string> = new Map(Object.entries(exampleMails));

interface Kind {
  pattern: RegExp;
  /** The groups of the pattern fill `{1}`, `{2}`… */
  bodies: readonly string[];
}

/**
 * The first matching pattern wins, so the one ending in `and why` must stand before the general
 * `tell` pattern, which would match the same requests and copy “and why” into the mail. The lazy
 * groups stop as early as they can: “invite Mei to lunch on Friday” gives Mei, lunch and Friday.
 */
const kinds: readonly Kind[] = [
  {
    pattern: /^invite (.+?) to (.+?)(?: (?:on|next|this|for) (.+))?$/i,
    bodies: [
      'Hello,\n\nI would like to invite {1} to {2}.\n\n- **When:** {3}\n- **Where:** Northmere, Harbour Road 12\n\nPlease let me know by the day before whether you can come.',
      'Dear all,\n\nlet us meet for {2}: **{3}**. It will take about an hour, and there will be time for questions at the end.\n\nIf the time does not suit you, please suggest another one.',
    ],
  },
  {
    pattern: /^(?:ask|request) (.+?) (?:for|about) (.+?)(?: by (.+))?$/i,
    bodies: [
      'Hello,\n\ncould you send me {2}? I need it by **{3}** at the latest, because our planning depends on it.\n\nIf something is missing on our side, just tell me.',
      'Hello,\n\nI am writing to ask for {2}. It would help us a lot to have it by {3}.\n\nThank you in advance.',
    ],
  },
  {
    pattern: /^follow up on (.+?)(?: that I sent (.+))?$/i,
    bodies: [
      'Hello,\n\nI wanted to follow up on {1} that I sent {2}. Have you had a chance to look at it?\n\nIf you have any questions, I am happy to call you.',
      'Hello,\n\nmay I remind you of {1} from {2}? A short answer is enough for now; the details can wait.',
    ],
  },
  {
    pattern: /^thank (.+?) for (.+)$/i,
    bodies: [
      'Hello,\n\nthank you very much for {2}. It made a real difference to us, and I know how much work was behind it.\n\nI look forward to our next project.',
      'Hello,\n\njust a short note to say thank you for {2}. The whole team appreciates it.',
    ],
  },
  {
    pattern: /^apologi[sz]e to (.+?) for (.+)$/i,
    bodies: [
      'Hello,\n\nI am sorry for {2}. This should not have happened, and I understand that it caused you trouble.\n\nWe have looked into the cause:\n\n1. The message reached the wrong team.\n2. Nobody checked it over the weekend.\n\nBoth are solved now. Please call me if anything is still open.',
      'Hello,\n\nplease accept our apologies for {2}. I have taken it up with the team myself, so that it does not happen again.',
    ],
  },
  {
    pattern: /^announce (.+?)(?: to (.+))?$/i,
    bodies: [
      'Dear colleagues,\n\nI am pleased to announce {1}.\n\n### What changes\n\n- It starts on the first of next month.\n- Your shift lead will explain the details.\n- Until then, everything stays as it is.\n\nQuestions are welcome at any time.',
    ],
  },
  {
    pattern: /^introduce (.+?) as (.+)$/i,
    bodies: [
      'Hello,\n\nI would like to introduce **{1}**, who is {2} from today.\n\n{1} knows your account well and will get in touch this week.',
    ],
  },
  {
    pattern: /^(?:tell|inform|let) (.+?) (?:that|know that|know) (.+?),? and why$/i,
    bodies: [
      'Hello,\n\nI have to tell you that {2}. The storm closed the outer harbour for two days, and every ship behind it lost its place.\n\nWe have moved your cargo to the front of the list, and I will write again as soon as it is on the road.',
    ],
  },
  {
    pattern: /^(?:tell|inform|let) (.+?) (?:that|know that|know) (.+)$/i,
    bodies: [
      'Hello,\n\nI would like to let you know that {2}.\n\nPlease call me if this causes any problems.',
    ],
  },
];

/**
 * Fallbacks by group number, for optional groups that didn't match; index 0 is a filler because
 * groups count from 1. “Invite Mei to lunch” has no third group, so `{3}` becomes “the end of the
 * week”.
 */
const missing = ['', 'you', 'this', 'the end of the week'];

/**
 * Adds a full stop after a Latin or Cyrillic letter or a digit. Text that ends in punctuation or
 * in another script stays as it is, since a Latin full stop may not suit it.
 */
const endSentence = (text: string) =>
  /[\p{sc=Latin}\p{sc=Cyrillic}\d]$/u.test(text) ? `${text}.` : text;

/** Writes a mail from a short request. The client adds the signature. */
export function writeMail(prompt: string, variant: number, say: Say): string {
  // Odd variants get one more paragraph, so that asking again gives a different text even where
  // there is a single source.
  const reword = (text: string) =>
    variant % 2 === 0
      ? text
      : `${text}\n\n${say('If anything is unclear, I am happy to explain it in more detail.')}`;
  // The lookup comes before the clean-up below and ignores nothing but outer spaces, so a
  // difference in case or punctuation misses the example.
  const example = mailsByRequest.get(prompt.trim());
  if (example) return reword(example);
  // Spaces are collapsed first because the patterns expect single ones. “Please write an email to
  // invite Mei to lunch.” ends up as “invite Mei to lunch”, which the patterns can match from its
  // first word.
  const request = prompt
    .replace(/\s+/g, ' ')
    .trim()
    .replace(/^(?:please )?(?:write|draft) (?:a |an )?(?:mail|email|message) (?:to |that )?/i, '')
    .replace(/[.!]$/, '');
  for (const { pattern, bodies } of kinds) {
    const match = pattern.exec(request);
    if (!match) continue;
    // The remainder keeps the index in range: with two bodies, variant 3 takes the second. A kind
    // with one body gives the same text for each variant.
    const body = bodies[variant % bodies.length] ?? '';
    const filled = body.replace(/\{(\d)\}/g, (_, group) => match[group] ?? missing[group] ?? '');
    // Some bodies go on in lower case after the greeting's comma, as in “Hello,” and “could you”.
    // This raises the first such letter after a blank line, including one that came from a filled
    // group.
    return filled.replace(/\n\n[a-z]/, (start) => start.toUpperCase());
  }
  // Stops here because the general letter would otherwise announce a topic and then name none.
  if (request === '') return '';
  return reword(
    say(
      'Hello,\n\nI am writing about the following: {0}\n\nPlease let me know what you think.',
      endSentence(capitalise(request)),
    ),
  );
}
