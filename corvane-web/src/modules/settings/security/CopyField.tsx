import { CorVaneButton } from 'corvane-component';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import {
  SettingsField,
  SettingsInline,
  SettingsInput,
  useSettingsFeedback,
} from '../frame/index.ts';

/** A value that the user takes to another program. */
export function CopyField({
  value,
  takesFocus,
  ...field
}: {
  label: string;
  value?: string;
  /** Puts the focus on the button, where an impatient Enter does no harm. */
  takesFocus?: boolean;
  description?: string;
  error?: string;
}) {
  const { t } = useTranslation();
  const { copy } = useSettingsFeedback();
  return (
    <SettingsField {...field}>
      <SettingsInline style={{ flexWrap: 'nowrap' }}>
        <SettingsInput
          readOnly
          style={{ fontFamily: 'monospace' }}
          value={value ?? ''}
          onFocus={({ target }) => target.select()}
        />
        <CorVaneButton
          autoFocus={takesFocus}
          disabled={!value}
          onClick={() => value && copy(value)}
        >
          {t('common.copy')}
        </CorVaneButton>
      </SettingsInline>
    </SettingsField>
  );
}
