import type { BasicError } from 'corvane-err-utils';
import type { MailTranslateOutcome } from './stream/mailTranslateState.ts';

export interface TranslationRequest {
  body: string;
  isHtml: boolean;
  sourceLanguage: string;
  targetLanguage: string;
}

/** How far a translation has come. */
export interface TranslationValue {
  /** The body to render; absent when the source body stays. */
  translatedBody?: string;
  isLoading: boolean;
  translatedSegmentCount: number;
  outcome?: MailTranslateOutcome;
  error?: BasicError;
}
