/*
 * Shows a fatal error with ways to quit or relaunch. It brings its own theme, chosen from the
 * system's colour scheme, and shows the name and message that parseError takes from the error.
 */
import { CorVaneButton, KitThemeProvider } from 'corvane-component';
import { darkModeBaseTokens, tokens } from 'corvane-design-tokens';
import { Result } from '#web/components/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { CenteredArea } from './CenteredArea.ts';
import { parseError } from './parseError.ts';

/**
 * The later spread wins, so dark values replace the base ones and tokens without a dark value keep
 * theirs.
 */
const darkTokens = { ...tokens, ...darkModeBaseTokens };

/** Replaces the whole page after a fatal error. It relies on no provider of the page. */
export function ErrorFallback({
  error,
  quit,
  relaunch,
}: {
  error: unknown;
  /**
   * Called without arguments, as is relaunch, so the click event doesn't reach them.
   */
  quit: () => void;
  relaunch: () => void;
}) {
  const { t } = useTranslation();
  const { name, message } = parseError(error);
  // Read on each render without a listener, so a change of the system's scheme alone doesn't
  // recolour the page.
  const isDark = matchMedia('(prefers-color-scheme: dark)').matches;
  return (
    <KitThemeProvider tokens={isDark ? darkTokens : tokens}>
      <CenteredArea as="main" style={{ height: '100vh', textAlign: 'center' }}>
        <Result
          type="exception"
          style={{ paddingBottom: 16 }}
          title={t('desktop.renderer.critical.error.message')}
          extra={
            <>
              <CorVaneButton type="link" onClick={() => quit()}>
                {t('desktop.renderer.error.prompt.quit')}
              </CorVaneButton>
              <CorVaneButton type="link" onClick={() => relaunch()}>
                {t('desktop.renderer.error.prompt.relaunch')}
              </CorVaneButton>
            </>
          }
        />
        <small role="alert" style={{ maxWidth: 560 }}>
          {name}: {message}
        </small>
      </CenteredArea>
    </KitThemeProvider>
  );
}
