import { createUnescapedTFunction } from 'corvane-component';
import i18next, { type i18n, type TFunction } from 'i18next';
import { useSyncExternalStore } from 'react';

interface Translation {
  /**
   * Inserts values as they are, since React escapes what it renders. A new function for each
   * language, so it can serve as a dependency.
   */
  t: TFunction;
  i18n: i18n;
}

let current: Translation | undefined;
const listeners = new Set<() => void>();

i18next.on('languageChanged', () => {
  current = undefined;
  for (const listener of listeners) listener();
});

function subscribe(listener: () => void) {
  listeners.add(listener);
  return () => listeners.delete(listener);
}

function createTranslation(): Translation {
  const plainTexts = new Map<unknown, unknown>();
  const t = new Proxy(createUnescapedTFunction(i18next.getFixedT(i18next.language)), {
    apply(translate, self, args: unknown[]) {
      if (args.length > 1) return Reflect.apply(translate, self, args);
      const [key] = args;
      if (!plainTexts.has(key)) plainTexts.set(key, Reflect.apply(translate, self, args));
      return plainTexts.get(key);
    },
  });
  return { t, i18n: i18next };
}

function getTranslation(): Translation {
  current ??= createTranslation();
  return current;
}

/**
 * Re-renders when the language changes. Opening a mail calls this over a hundred times, and
 * react-i18next's hook, which serves namespaces and suspense too, took a fifth of that render.
 */
export function useTranslation(): Translation {
  return useSyncExternalStore(subscribe, getTranslation);
}
