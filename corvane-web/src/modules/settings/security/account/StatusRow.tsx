import { CorVaneButton } from 'corvane-component';
import type { BasicError } from 'corvane-err-utils';
import type { ReactNode } from 'react';
import { styled } from 'styled-components';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import {
  SettingsFieldError,
  SettingsFormItemV2,
  SettingsHint,
  SettingsInline,
} from '../../frame/index.ts';

const Status = styled.div`
  flex: 1;
  min-width: 160px;
`;

interface StatusRowProps {
  label: string;
  description?: string;
  status?: ReactNode;
  /** While this is loading or has failed, neither the status nor the buttons show. */
  source?: { value: { isLoading: boolean; error?: BasicError }; reload: () => unknown };
  children?: ReactNode;
}

/** A row that states how something is set up, with the buttons that change it. */
export function StatusRow({ status, source, children, ...row }: StatusRowProps) {
  const { t } = useTranslation();
  function renderContent() {
    if (source?.value.isLoading) return <SettingsHint>{t('misctext.loading')}</SettingsHint>;
    if (source?.value.error) {
      return (
        <>
          <Status>
            <SettingsFieldError>{t('misctext.loadFailed')}</SettingsFieldError>
          </Status>
          <CorVaneButton onClick={() => source.reload()}>{t('misctext.retry')}</CorVaneButton>
        </>
      );
    }
    return (
      <>
        <Status>{status}</Status>
        {/* Several buttons go to the next line together. */}
        {children && <SettingsInline>{children}</SettingsInline>}
      </>
    );
  }
  return (
    <SettingsFormItemV2 {...row}>
      <SettingsInline>{renderContent()}</SettingsInline>
    </SettingsFormItemV2>
  );
}
