import type { TFunction } from 'i18next';
import { useMemo } from 'react';

/**
 * Translates without escaping inserted values: a component's text is escaped when it is rendered.
 * `<Trans>` unescapes by itself and takes the plain function, or names would turn into its
 * elements.
 */
export function createUnescapedTFunction<T extends TFunction>(t: T): T {
  return new Proxy(t, {
    apply(translate, self, args: unknown[]) {
      const [key, options] = args;
      if (typeof options !== 'object') return Reflect.apply(translate, self, args);
      const unescaped = { ...options, interpolation: { escapeValue: false } };
      return Reflect.apply(translate, self, [key, unescaped]);
    },
  });
}

/** For pages with a translation function of their own; ours have `useTranslation`. */
export function useUnescapedTFunction<T extends TFunction>(t: T): T {
  return useMemo(() => createUnescapedTFunction(t), [t]);
}
