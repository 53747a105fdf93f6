import { MAXIMUM_STRING_LENGTH } from '../ltp/pstString.ts';

/** A stored subject begins with a mark and a character that gives the length of its prefix. */
const PREFIX_MARK = '\u0001';
export const MAXIMUM_SUBJECT_LENGTH = MAXIMUM_STRING_LENGTH - 2;

/** One to three characters, a colon and a blank, such as "Re: " or "AW: ". */
const REPLY_PREFIX = /^[^\d\s:]{1,3}: /;

/**
 * Encodes a subject so that mail programs know its reply prefix and do not pile up another one, and
 * returns the topic behind the prefix, which all mails of a conversation share.
 */
export function encodeSubject(subject: string): { stored: string; topic: string } {
  const [prefix] = REPLY_PREFIX.exec(subject) ?? [''];
  if (subject === '') return { stored: '', topic: '' };
  const prefixLength = String.fromCharCode(prefix.length + 1);
  return { stored: PREFIX_MARK + prefixLength + subject, topic: subject.slice(prefix.length) };
}
