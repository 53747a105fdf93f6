import type { RecallDetail } from 'corvane-core-sdk';
import { useState } from 'react';
import { Banner } from '#web/components/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { LinkButton } from '../../shared/LinkButton.ts';
import { RecallDetailModal } from './RecallDetailModal.tsx';
import type { RecallRows } from './recallRules.ts';

const notices = {
  Running: { type: 'info', key: 'recall.mail.running' },
  Success: { type: 'success', key: 'recall.mail.success' },
  PartialSuccess: { type: 'warning', key: 'recall.mail.partial' },
  Failed: { type: 'error', key: 'recall.mail.failed' },
  Unknown: { type: 'warning', key: 'recall.mail.unknown' },
} as const;

export function RecallNotice({
  recallDetail,
  ...rows
}: RecallRows & { recallDetail: RecallDetail }) {
  const { t } = useTranslation();
  const [isOpen, setIsOpen] = useState(false);
  const { type, key } =
    notices[recallDetail.isRunning ? 'Running' : (recallDetail.status ?? 'Unknown')];
  const hasRows = Object.values(rows).some((list) => list.length > 0);
  return (
    <>
      <Banner
        role="status"
        type={type}
        message={t(key)}
        action={
          hasRows && (
            <LinkButton onClick={() => setIsOpen(true)}>{t('misctext.viewDetail')}</LinkButton>
          )
        }
      />
      <RecallDetailModal open={isOpen} onClose={() => setIsOpen(false)} {...rows} />
    </>
  );
}
