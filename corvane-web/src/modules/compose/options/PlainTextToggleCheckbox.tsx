/*
 * Renders the plain-text choice as a controlled checkbox: the tick follows `value`, and a click
 * only asks the parent for a change.
 */
import { CorVaneCheckbox } from 'corvane-component';
import { useUserAgent } from '#web/hooks/index.ts';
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
  const { confirm } = useUserAgent();

  async function toggle() {
    // Going back to rich text needs no dialog, so this direction reports at once.
    if (value) return onChange(false);
    const { isConfirmed } = await confirm({
      title: t('misctext.prompt'),
      content: t('compose.prompt.plain.switch'),
      okText: t('compose.prompt.plain.switch.ok'),
      isFinal: true,
    });
    // After a cancelled dialog nothing is reported, so the box stays unticked.
    if (isConfirmed) onChange(true);
  }

  return (
    <CorVaneCheckbox checked={value} disabled={disabled} onChange={toggle}>
      {t('compose.label.plain')}
    </CorVaneCheckbox>
  );
}
