import { CorVaneMenuItem, CorVaneSubMenu } from 'corvane-component';
import type { ComponentProps } from 'react';
import { ErrorMessage, SpinLoading } from '#web/components/index.ts';
import { useTranslatorSupportedLanguages } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { LinkButton } from '../../shared/LinkButton.ts';

/** Fetches the languages when its menu opens. The menu adds props of its own, which are passed on. */
export function TranslateSubMenu({
  translateTo,
  ...subMenu
}: ComponentProps<typeof CorVaneSubMenu> & { translateTo: (language: string) => unknown }) {
  const { t } = useTranslation();
  const { result, refetch } = useTranslatorSupportedLanguages();

  function renderItems() {
    if (!result) {
      return (
        <CorVaneMenuItem key="loading" disabled>
          <SpinLoading size="small" />
        </CorVaneMenuItem>
      );
    }
    if (result.isOk()) {
      return result.value.map(({ language, name }) => (
        <CorVaneMenuItem
          key={`translate-${language}`}
          title={name}
          onClick={() => translateTo(language)}
        />
      ));
    }
    const { code, message } = result.value;
    return (
      <CorVaneMenuItem key="error" style={{ maxWidth: 280, whiteSpace: 'normal' }}>
        <ErrorMessage code={code} message={message || t('misctext.loadFailed')} t={t} />{' '}
        <LinkButton
          onClick={(event) => {
            event.preventDefault();
            event.stopPropagation();
            refetch();
          }}
        >
          {t('misctext.retry')}
        </LinkButton>
      </CorVaneMenuItem>
    );
  }

  return (
    <CorVaneSubMenu {...subMenu} title={t('mail.action.translate')}>
      {renderItems()}
    </CorVaneSubMenu>
  );
}
