import type { EitherResult } from 'corvane-err-utils';
import type { LanguageEntry } from 'corvane-utils';
import { createRequiredContext } from './createRequiredContext.ts';

export type AppLanguage = {
  current: { language: LanguageEntry };
  changeAppLanguage: (preference: string) => Promise<EitherResult<unknown>>;
};

const seam = createRequiredContext<AppLanguage>(
  'useAppLanguage must be used within a AppLanguageProvider',
);

export const AppLanguageContext = seam.Provider;
export const useAppLanguage = seam.useValue;
