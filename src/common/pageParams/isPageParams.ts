import type { PageParams } from './pageParams.ts';

/** Whether a page was told its language. */
export function isPageParams(value: unknown): value is PageParams {
  return (
    typeof value === 'object' &&
    value !== null &&
    'language' in value &&
    typeof value.language === 'string' &&
    'supportedLangs' in value &&
    Array.isArray(value.supportedLangs)
  );
}
