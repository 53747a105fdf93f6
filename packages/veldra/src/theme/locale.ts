import { createContext } from 'react';

export const defaultLocale = 'zh-CN';

export const LocaleContext = createContext<string | undefined>(undefined);

/** The locale of the provider that was rendered last, for dialogs outside the component tree. */
export const globalLocale = { current: defaultLocale };
