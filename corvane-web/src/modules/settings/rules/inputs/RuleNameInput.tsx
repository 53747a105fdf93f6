import type { InputRef } from 'antd';
import { CorVaneCheckbox } from 'corvane-component';
import { useFirstFocus } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { SettingsInline, SettingsInput } from '../../frame/index.ts';
import { RuleNameMaxLength } from '../ruleValues.ts';

/** A rule's name, and whether the rule is on. */
export function RuleNameInput({
  name,
  enabled,
  isInvalid,
  onChange,
}: {
  name: string;
  enabled: boolean;
  isInvalid?: boolean;
  onChange: (value: { name: string; enabled: boolean }) => void;
}) {
  const { t } = useTranslation();
  const field = useFirstFocus<InputRef>();
  return (
    <SettingsInline style={{ columnGap: 16 }}>
      <SettingsInput
        ref={field}
        aria-label={t('setting.mailSetting.mailFilterRule.name')}
        aria-invalid={isInvalid}
        status={isInvalid ? 'error' : undefined}
        placeholder={t('setting.mailSetting.mailFilterRule.name')}
        maxLength={RuleNameMaxLength}
        style={{ width: 384 }}
        value={name}
        onChange={({ target }) => onChange({ name: target.value, enabled })}
      />
      <CorVaneCheckbox
        checked={enabled}
        onChange={({ target }) => onChange({ name, enabled: target.checked })}
      >
        {t('setting.rules.enabled')}
      </CorVaneCheckbox>
    </SettingsInline>
  );
}
