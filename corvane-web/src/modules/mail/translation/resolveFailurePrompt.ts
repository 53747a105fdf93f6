import { SseErrorCode } from 'corvane-component';
import type { ParseKeys, TFunction } from 'i18next';
import type { TranslationValue } from './translationTypes.ts';

export interface FailurePrompt {
  text: string;
  code?: string;
  level: 'error' | 'warning';
}

const errorTexts = new Map<string, ParseKeys>([
  ['translator.contentTooLong', 'translation.failed.tooLong'],
  ['translator.unsupportedLanguage', 'translation.failed.unsupportedLanguage'],
  ['translator.busy', 'translation.failed.busy'],
]);

export const resolveMailTranslateErrorText = (code: string) =>
  errorTexts.get(code) ?? 'translation.failed';

export function resolveFailurePrompt(
  { error, outcome }: TranslationValue,
  t: TFunction,
): FailurePrompt | undefined {
  const level = 'error';
  if (error?.code === SseErrorCode.Connection) {
    return { level, text: t('translation.failed.interrupted') };
  }
  if (error) return { level, code: error.code, text: error.message || t('translation.failed') };
  switch (outcome?.kind) {
    case 'partial':
      return { level: 'warning', code: outcome.code, text: t('translation.partial.failed') };
    case 'gatewayError':
      return { level, code: outcome.code, text: outcome.message || t('translation.failed') };
    case 'none':
      return { level, code: outcome.code, text: t(resolveMailTranslateErrorText(outcome.code)) };
    default:
      return undefined;
  }
}
