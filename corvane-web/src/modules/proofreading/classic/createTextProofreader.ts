/*
 * Turns service checkers, which expect editor blocks, into a proofreader for bare texts. Each text
 * is wrapped as a paragraph block and goes to the chosen checkers in parallel; the matches come
 * back as one list per text, in the order of the texts. The general check and the suggestions for
 * words share this path and differ in the checkers they use.
 */
import { type EitherResult, ok } from 'corvane-err-utils';
import type { TextCorrection, TextProofreader } from '#web/service/bodyEditor/index.ts';
import { buildBlockHash } from '../editor/canonicalText.ts';
import { detectEditorProofreadingTextProtectedRanges } from '../engine/protectedRanges.ts';
import type { ProofreadingServiceCheckers } from '../engine/service/createServiceCheckers.ts';
import type { EditorProofreadingChecker } from '../engine/types.ts';

interface Preferences {
  checksGrammar: boolean;
  checksClarity: boolean;
}

/** Checks texts that come without their paragraphs. */
export function createTextProofreader(
  { grammar, clarity }: Pick<ProofreadingServiceCheckers, 'grammar' | 'clarity'>,
  { checksGrammar, checksClarity }: Preferences,
): TextProofreader {
  // With both settings off this is empty: isAutomatic is then false, and findCorrections returns
  // an empty list for each text without calling a checker.
  const enabled = [...(checksGrammar ? [grammar] : []), ...(checksClarity ? [clarity] : [])];

  async function findCorrections(
    texts: readonly string[],
    checkers: readonly EditorProofreadingChecker[],
  ): Promise<EitherResult<TextCorrection[][]>> {
    const found = await Promise.all(
      texts.map((text, index) =>
        Promise.all(checkers.map((checker) => checkText(checker, text, index))),
      ),
    );
    // One failed check fails the whole call, so missing results don't pass for a text without
    // mistakes.
    const failure = found.flat().find((result) => result.isErr());
    if (failure?.isErr()) return failure;
    return ok(found.map((results) => results.flatMap((one) => (one.isOk() ? one.value : []))));
  }

  return {
    isAutomatic: enabled.length > 0,
    findCorrections: (texts) => findCorrections(texts, enabled),
    async findSuggestions(words) {
      // Suggestions use the grammar checker whatever the settings say, so they also work when
      // isAutomatic is false.
      const found = await findCorrections(words, [grammar]);
      if (found.isErr()) return found;
      const entries = words.map((word, index) => {
        // Only a match over the whole word counts, which for 'monday' means start 0 and end 6.
        const whole = found.value[index]?.filter(({ end }) => end === word.length) ?? [];
        return [word, whole.flatMap((one) => (one.start === 0 ? one.correction : []))] as const;
      });
      // A word without suggestions gets no key, and a word that was passed twice shares one.
      return ok(Object.fromEntries(entries.filter(([, suggestions]) => suggestions.length > 0)));
    },
  };
}

async function checkText(
  checker: EditorProofreadingChecker,
  typed: string,
  index: number,
): Promise<EitherResult<TextCorrection[]>> {
  // Browsers put non-breaking spaces where the user has typed plain ones.
  const text = typed.replaceAll('\u00a0', ' ');
  // The replacement above swaps one code unit for one, so offsets found in this text also fit the
  // typed one.
  const protectedRanges = detectEditorProofreadingTextProtectedRanges(text);
  const kind = 'paragraph';
  const result = await checker.check({
    snapshot: {
      blockId: `text${index}`,
      kind,
      text,
      hash: buildBlockHash({ kind, canonicalText: text, protectedRanges }),
      protectedRanges,
    },
    range: { start: 0, end: text.length },
    scope: 'block',
    includeTrailingSentenceFragment: true,
  });
  return result.isOk() ? ok([...result.value.matches]) : result;
}
