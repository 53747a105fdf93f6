/*
 * Edits a rule value that pairs a list with one checkbox, for recipients or for keywords. Both
 * editors are controlled: they keep no state, and each change of the list or the checkbox goes to
 * `onChange` as a whole new value with the other part copied over. With no value yet, they start
 * from an empty list and an unticked box.
 */
import { CorVaneCheckbox } from 'corvane-component';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import type { KeywordsValue, RecipientsValue } from '../ruleValues.ts';
import { MailRuleKeywordsInput, MailRuleRecipientsInput } from './conditionInputs.tsx';
import { type InputProps, Stack } from './layout.ts';

/**
 * The default stands in while `value` is undefined, so the first change already reports both
 * parts: ticking the box alone gives `{ recipients: [], mainAccountSensitive: true }`.
 */
export function RecipientsInputEditor({
  value = { recipients: [], mainAccountSensitive: false },
  onChange,
  disabled,
  resultBoxLabel,
}: InputProps<RecipientsValue> & { resultBoxLabel: string }) {
  const { t } = useTranslation();
  return (
    <Stack>
      <MailRuleRecipientsInput
        selectionLabel={resultBoxLabel}
        value={value.recipients}
        disabled={disabled}
        onChange={(recipients) => onChange({ ...value, recipients })}
      />
      <CorVaneCheckbox
        checked={value.mainAccountSensitive}
        disabled={disabled}
        onChange={({ target }) => onChange({ ...value, mainAccountSensitive: target.checked })}
      >
        {t('setting.mailSetting.mailFilterRule.mainAccountSensitive')}
      </CorVaneCheckbox>
    </Stack>
  );
}

/**
 * Spreading `value` in both handlers keeps the part that was not touched: new keywords leave
 * `caseSensitive` as it was.
 */
export function KeywordsInputEditor({
  value = { keywords: [], caseSensitive: false },
  onChange,
  disabled,
}: InputProps<KeywordsValue>) {
  const { t } = useTranslation();
  return (
    <Stack>
      <MailRuleKeywordsInput
        value={value.keywords}
        disabled={disabled}
        onChange={(keywords) => onChange({ ...value, keywords })}
      />
      <CorVaneCheckbox
        checked={value.caseSensitive}
        disabled={disabled}
        onChange={({ target }) => onChange({ ...value, caseSensitive: target.checked })}
      >
        {t('setting.mailSetting.mailFilterRule.caseSensitive')}
      </CorVaneCheckbox>
    </Stack>
  );
}
