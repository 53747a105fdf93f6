import type { ParseKeys } from 'i18next';
import type { DefaultTheme } from 'styled-components';
import { getEditorProofreadingIssueCategory } from '../engine/checkKinds.ts';
import type { EditorProofreadingIssueType } from '../engine/types.ts';
import type { EditorProofreadingIssue } from '../runtime/types.ts';

export type EditorProofreadingIssueFilter = 'all' | 'grammar' | 'clarity';

const labelKeys = {
  GRAMMAR: 'editor.rooster.proofreading.grammar',
  CLARITY: 'editor.rooster.proofreading.clarity',
  sentenceInitialCapitalization: 'editor.rooster.proofreading.capitalization',
  englishPronounCapitalization: 'editor.rooster.proofreading.capitalization',
} as const satisfies Record<EditorProofreadingIssueType, ParseKeys>;

export function getProofreadingIssueDisplayLabelKey(type: EditorProofreadingIssueType): ParseKeys {
  return labelKeys[type];
}

/** The service explains nothing; the rules of the page have a fixed explanation. */
export function getProofreadingIssueFallbackExplanationKey(
  type: EditorProofreadingIssueType,
): ParseKeys | undefined {
  if (type === 'sentenceInitialCapitalization') {
    return 'editor.rooster.proofreading.sentenceInitialCapitalizationExplanation';
  }
  if (type === 'englishPronounCapitalization') {
    return 'editor.rooster.proofreading.englishPronounCapitalizationExplanation';
  }
  return undefined;
}

export function getProofreadingIssueDisplayColor(
  theme: DefaultTheme,
  type: EditorProofreadingIssueType,
): string {
  return getEditorProofreadingIssueCategory(type) === 'clarity'
    ? theme.editorProofreadingClarityUnderlineColor
    : theme.editorProofreadingGrammarUnderlineColor;
}

export function isIssueVisibleByFilter(
  { type }: Pick<EditorProofreadingIssue, 'type'>,
  filter: EditorProofreadingIssueFilter,
): boolean {
  return filter === 'all' || getEditorProofreadingIssueCategory(type) === filter;
}

const ISSUE_ORIGINAL_PREVIEW_MAX_LENGTH = 80;
const ISSUE_ORIGINAL_PREVIEW_PREFIX_LIMIT = 44;
const ISSUE_ORIGINAL_PREVIEW_SUFFIX_LIMIT = 28;
const ISSUE_ORIGINAL_PREVIEW_OMISSION = ' … ';

/** Shortens a long text in the middle, between words where there are any. */
export function compactProofreadingIssueOriginalText(text: string): string {
  if (text.length <= ISSUE_ORIGINAL_PREVIEW_MAX_LENGTH) return text;
  const start = text.slice(0, ISSUE_ORIGINAL_PREVIEW_PREFIX_LIMIT);
  const end = text.slice(-ISSUE_ORIGINAL_PREVIEW_SUFFIX_LIMIT);
  const prefix = /^.*\S(?=\s)/s.exec(start)?.[0];
  const suffix = /(?<=\s)\S.*$/s.exec(end)?.[0];
  return prefix && suffix
    ? prefix + ISSUE_ORIGINAL_PREVIEW_OMISSION + suffix
    : start + ISSUE_ORIGINAL_PREVIEW_OMISSION + end;
}
