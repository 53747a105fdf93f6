import { CorVaneButton } from 'corvane-component';
import { type FocusEvent, useEffect, useRef } from 'react';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { SettingsInline } from './rows.tsx';

export interface SettingsSaveBarProps {
  isDirty: boolean;
  submitting: boolean;
  onSave: () => unknown;
  onReset: () => void;
}

/** A save or a reset disables both buttons, so the focus goes back to the field it came from. */
function useFocusAfterEdits(hasFinished: boolean) {
  const bar = useRef<HTMLDivElement>(null);
  const lastField = useRef<HTMLElement>(null);
  useEffect(() => {
    const focused = document.activeElement;
    const isLost = focused === document.body || bar.current?.contains(focused);
    if (hasFinished && isLost) lastField.current?.focus();
  }, [hasFinished]);
  return {
    ref: bar,
    onFocus({ relatedTarget: previous }: FocusEvent) {
      if (previous instanceof HTMLElement && !bar.current?.contains(previous)) {
        lastField.current = previous;
      }
    },
  };
}

/** The footer of a page that saves on request. */
export function SettingsSaveBar({ isDirty, submitting, onSave, onReset }: SettingsSaveBarProps) {
  const { t } = useTranslation();
  const focusProps = useFocusAfterEdits(!isDirty && !submitting);
  return (
    <SettingsInline {...focusProps}>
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
