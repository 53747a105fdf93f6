import { CorVaneCheckbox } from 'corvane-component';
import { designSpecConfirmProps } from '#web/components/index.ts';
import { useGlobalModal } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';

/** Asks before rich text becomes plain text, which loses its formatting. */
export function PlainTextToggleCheckbox({
  value,
  onChange,
  disabled,
}: {
  value: boolean;
  onChange: (isPlainText: boolean) => void;
  disabled?: boolean;
}) {
  const { t } = useTranslation();
  const modal = useGlobalModal();

  function toggle() {
    if (value) return onChange(false);
    modal.confirm({
      ...designSpecConfirmProps,
      title: t('misctext.prompt'),
      content: t('compose.prompt.plain.switch'),
      okText: t('misctext.ok'),
      cancelText: t('misctext.cancel'),
      // Enter must not drop the formatting.
      focusable: { autoFocusButton: 'cancel' },
      onOk: () => void onChange(true),
    });
  }

  return (
    <CorVaneCheckbox checked={value} disabled={disabled} onChange={toggle}>
      {t('compose.label.plain')}
    </CorVaneCheckbox>
  );
}
