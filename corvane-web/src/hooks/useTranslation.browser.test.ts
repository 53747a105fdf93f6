import i18next from 'i18next';
import { expect, it } from 'vitest';
import { renderHook } from 'vitest-browser-react';
import { initMessageCatalogues } from '#web/service/i18n/initMessageCatalogues.ts';
import { useTranslation } from './useTranslation.ts';

it('inserts values unescaped and follows the language', async () => {
  const resources = {
    en: { translation: { greeting: 'Hello {{name}}' } },
    fr_FR: { translation: { greeting: 'Bonjour {{name}}' } },
  };
  initMessageCatalogues({ language: 'en', resources: resources as never });
  const { result, act } = await renderHook(() =>
    useTranslation().t('greeting' as never, { name: 'R&D' } as never),
  );
  expect(result.current).toBe('Hello R&D');
  await act(() => i18next.changeLanguage('fr_FR'));
  expect(result.current).toBe('Bonjour R&D');
});
