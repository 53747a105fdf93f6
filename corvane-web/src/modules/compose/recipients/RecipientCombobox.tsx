import { MailboxesCombobox, type MailboxesComboboxProps } from 'corvane-component';
import { useTranslation } from '#web/hooks/useTranslation.ts';

interface RecipientComboboxProps extends Omit<MailboxesComboboxProps, 'onCopyToClipboard'> {
  maxCollapsedMailboxesCount?: number;
  onCopyToClipboard?: (text: string) => void;
}

export function RecipientCombobox({
  maxCollapsedMailboxesCount,
  onCopyToClipboard = (text) => navigator.clipboard.writeText(text),
  ...props
}: RecipientComboboxProps) {
  const { t } = useTranslation();
  const collapseConfig =
    maxCollapsedMailboxesCount === undefined
      ? undefined
      : {
          maxCollapsedMailboxesCount,
          collapsedSummaryText: {
            renderRemainingText: (left: number) => t('recipient.summary.more', { left }),
            expandAllText: t('recipient.summary.expand.all'),
          },
        };
  return (
    <MailboxesCombobox
      collapseConfig={collapseConfig}
      {...props}
      onCopyToClipboard={onCopyToClipboard}
    />
  );
}
