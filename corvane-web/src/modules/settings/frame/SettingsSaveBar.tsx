import { CorVaneButton } from 'corvane-component';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { SettingsInline } from './rows.tsx';

export interface SettingsSaveBarProps {
  isDirty: boolean;
  submitting: boolean;
  onSave: () => unknown;
  onReset: () => void;
}

/** The footer of a page that saves on request. */
export function SettingsSaveBar({ isDirty, submitting, onSave, onReset }: SettingsSaveBarProps) {
  const { t } = useTranslation();
  return (
    <SettingsInline>
      <CorVaneButton
        type="primary"
        disabled={!isDirty}
        loading={submitting}
        onClick={() => onSave()}
      >
        {t('setting.saveBtn')}
      </CorVaneButton>
      <CorVaneButton disabled={!isDirty || submitting} onClick={() => onReset()}>
        {t('setting.cancelBtn')}
      </CorVaneButton>
    </SettingsInline>
  );
}
