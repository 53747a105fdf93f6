import { useTranslation } from '#web/hooks/useTranslation.ts';
import type { Composer } from '../tabs/composeWindows.ts';

export interface MailSwitch {
  key: string;
  label: string;
  checked: boolean;
  onChange: (isOn: boolean) => unknown;
}

/** The on/off settings that every mail has. */
export function useMailSwitches(composer: Composer): MailSwitch[] {
  const { t } = useTranslation();
  const setters = {
    highPriority: composer.setHighPriority,
    requireReceipt: composer.setRequireReceipt,
    separatedSend: composer.setSeparatedSend,
    saveToSendFolder: composer.setSaveToSendFolder,
  };
  const keys = ['highPriority', 'requireReceipt', 'separatedSend', 'saveToSendFolder'] as const;
  return keys.map((key) => ({
    key,
    label: t(`compose.option.${key}`),
    checked: composer.value.mailData[key],
    onChange: (isOn) => setters[key].call(composer, isOn),
  }));
}
