import {
  isAsciiDigit,
  isAsciiLetter,
  isEditorProofreadingSentenceBoundaryCharacter,
  isEditorProofreadingSentenceEndDecorationCharacter,
  isWhitespaceCharacter,
} from './characters.ts';

/** Abbreviations whose full stop ends no sentence. */
const NON_SENTENCE_PERIOD_TOKENS: ReadonlySet<string> = new Set([
  ...['mr.', 'mrs.', 'ms.', 'mx.', 'dr.', 'prof.', 'rev.', 'hon.', 'st.', 'sr.', 'jr.', 'capt.'],
  ...['col.', 'gen.', 'lt.', 'sgt.', 'gov.', 'sen.', 'rep.', 'messrs.', 'esq.'],
  ...['vs.', 'etc.', 'cf.', 'ca.', 'approx.', 'viz.', 'al.', 'ibid.', 'resp.', 'incl.', 'excl.'],
  ...['fig.', 'figs.', 'eq.', 'sec.', 'ch.', 'vol.', 'vols.', 'pp.', 'ed.', 'eds.', 'ref.', 'nos.'],
  ...['dept.', 'est.', 'ext.', 'tel.', 'attn.', 'encl.', 'inc.', 'ltd.', 'corp.', 'co.', 'bros.'],
  ...['jan.', 'feb.', 'apr.', 'jun.', 'jul.', 'aug.', 'sep.', 'sept.', 'oct.', 'nov.', 'dec.'],
  ...['ave.', 'blvd.', 'rd.', 'hwy.', 'mt.', 'ft.', 'min.', 'max.', 'misc.', 'temp.', 'ph.d.'],
  ...[
    'qty.',
    'amt.',
    'avg.',
    'std.',
    'orig.',
    'prev.',
    'equiv.',
    'esp.',
    'govt.',
    'intl.',
    'natl.',
  ],
  ...[
    'assn.',
    'assoc.',
    'univ.',
    'asst.',
    'mgr.',
    'mgmt.',
    'mfg.',
    'bldg.',
    'apt.',
    'appt.',
    'mtg.',
  ],
  ...['hr.', 'hrs.', 'mins.', 'secs.', 'wk.', 'wks.', 'yr.', 'yrs.', 'qtr.', 'pkg.', 'lb.', 'lbs.'],
  ...['oz.', 'sq.', 'cont.', 'req.', 'refs.', 'para.', 'abbr.', 'tbd.', 'addl.', 'recd.'],
]);

/** No abbreviation is longer. Reading on would make a text like "a.a.a.…" slow. */
const maxPeriodTokenLength = 64;

interface PeriodToken {
  /** Where the token begins: a change from here on can change the verdict on its full stop. */
  dependencyStart: number;
  /** In lower case, with the full stop. */
  normalizedToken: string;
  tokenEnd: number;
}

/** Reads the letters and full stops right before a full stop, or before its quotes and brackets. */
function readEnglishPeriodTokenAt(text: string, periodIndex: number): PeriodToken {
  const tokenEnd = findPeriodTokenEnd(text, periodIndex);
  const limit = Math.max(tokenEnd - maxPeriodTokenLength, 0);
  let start = tokenEnd;
  while (start > limit && (isAsciiLetter(text[start - 1]) || text[start - 1] === '.')) start -= 1;
  return {
    dependencyStart: start,
    normalizedToken: `${text.slice(start, tokenEnd)}.`.toLowerCase(),
    tokenEnd,
  };
}

function findPeriodTokenEnd(text: string, periodIndex: number): number {
  let end = periodIndex;
  while (end > 0 && isEditorProofreadingSentenceEndDecorationCharacter(text[end - 1])) end -= 1;
  return end;
}

/** Tells whether a number and its full stop are a list marker, such as the "2." of a second item. */
function getStandaloneNumberMarkerProof(
  text: string,
  periodIndex: number,
  tokenEnd: number,
): { dependencyStart: number; isMarker: boolean } {
  let numberStart = tokenEnd;
  while (numberStart > 0 && isAsciiDigit(text[numberStart - 1])) numberStart -= 1;
  const isBeforeSpace = isWhitespaceCharacter(text[periodIndex + 1]);
  if (numberStart === 0) return { dependencyStart: 0, isMarker: isBeforeSpace };
  if (!isWhitespaceCharacter(text[numberStart - 1])) {
    return { dependencyStart: numberStart - 1, isMarker: false };
  }

  let previous = numberStart - 1;
  while (previous >= 0 && isWhitespaceCharacter(text[previous])) previous -= 1;
  if (previous < 0) return { dependencyStart: 0, isMarker: true };
  const isMarker = isEditorProofreadingSentenceBoundaryCharacter(text[previous]) && isBeforeSpace;
  return { dependencyStart: previous, isMarker };
}

function isDottedSingleLetterAbbreviation(normalizedToken: string): boolean {
  return /^(?:[a-z]\.)+$/.test(normalizedToken);
}

/**
 * Returns the first offset to the left whose change can change the verdict that the mark at `index`
 * ends a sentence; undefined if it doesn't end one.
 */
export function getEditorProofreadingEnglishSentenceBoundaryDependencyStart(
  text: string,
  index: number,
): number | undefined {
  const mark = text[index];
  if (mark === '!' || mark === '?') return index;
  if (mark !== '.') return undefined;

  const tokenEnd = findPeriodTokenEnd(text, index);
  const last = text[tokenEnd - 1];
  const next = text[index + 1];
  if (last === '.' || next === '.') return undefined;
  if (isAsciiDigit(last)) {
    if (isAsciiDigit(next)) return undefined;
    const proof = getStandaloneNumberMarkerProof(text, index, tokenEnd);
    return proof.isMarker ? undefined : proof.dependencyStart;
  }

  const { normalizedToken, dependencyStart } = readEnglishPeriodTokenAt(text, index);
  const isSentenceEnd =
    normalizedToken.length > 2 &&
    !NON_SENTENCE_PERIOD_TOKENS.has(normalizedToken) &&
    !isDottedSingleLetterAbbreviation(normalizedToken);
  return isSentenceEnd ? dependencyStart : undefined;
}

export function isEditorProofreadingEnglishSentenceBoundaryAt(
  text: string,
  index: number,
): boolean {
  return getEditorProofreadingEnglishSentenceBoundaryDependencyStart(text, index) !== undefined;
}
