import { KitThemeProvider } from 'corvane-component';
import { dark, tokens } from 'corvane-design-tokens';
import type { BasicError } from 'corvane-err-utils';
import { ErrorMessage, Result } from '#web/components/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';

/** Takes the place of a page that doesn't know what to show. */
export function BrokenPage({ error }: { error: BasicError }) {
  const { t } = useTranslation();
  const isDark = matchMedia('(prefers-color-scheme: dark)').matches;
  return (
    <KitThemeProvider tokens={isDark ? dark : tokens}>
      <Result
        type="exception"
        title={<ErrorMessage message={t('page.params.broken.title')} code={error.code} t={t} />}
        subTitle={t('page.params.broken.hint')}
        maxWidth={420}
      />
    </KitThemeProvider>
  );
}
