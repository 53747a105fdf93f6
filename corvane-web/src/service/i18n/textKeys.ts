import type { ParseKeys } from 'i18next';
import type { en } from '../../translations/en/index.ts';

// So the type checker finds every key that the English catalogue lacks.
declare module 'i18next' {
  interface CustomTypeOptions {
    keySeparator: false;
    nsSeparator: false;
    resources: { translation: typeof en };
  }
}

/** The key of a text, for tables that keep keys until they are translated. */
export type TextKey = ParseKeys;
