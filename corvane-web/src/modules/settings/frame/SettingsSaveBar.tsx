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

/** A save disables the fields, and it or a reset both buttons: the focus goes back to its field. */
function useFocusAfterEdits(isDirty: boolean, submitting: boolean) {
  const bar = useRef<HTMLDivElement>(null);
  const lastField = useRef<HTMLElement>(null);
  // biome-ignore lint/correctness/useExhaustiveDependencies(isDirty): it disables the buttons.
  useEffect(() => {
    const { activeElement, body } = document;
    const isLost = activeElement === body || activeElement?.matches(':disabled');
    if (submitting || !isLost) return;
    lastField.current?.focus();
    lastField.current = null;
  }, [isDirty, submitting]);
  const noteField = (element: EventTarget | null) => {
    if (element instanceof HTMLElement && !bar.current?.contains(element))
      lastField.current = element;
  };
  return {
    ref: bar,
    onFocus: ({ relatedTarget }: FocusEvent) => noteField(relatedTarget),
    // A press on a button leaves the focus in a text.
    onClickCapture: () => noteField(document.activeElement),
  };
}

/** The footer of a page that saves on request. */
export function SettingsSaveBar({ isDirty, submitting, onSave, onReset }: SettingsSaveBarProps) {
  const { t } = useTranslation();
  const focusProps = useFocusAfterEdits(isDirty, submitting);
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
