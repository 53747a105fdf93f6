import type { ModalFuncProps } from 'antd';
import { designSpecConfirmProps } from '#web/components/index.ts';
import { useGlobalModal } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';

/** Returns a function that opens a question, which stays open and busy until its `onOk` has finished. */
export function useConfirmDialog() {
  const { t } = useTranslation();
  const modal = useGlobalModal();
  return (options: ModalFuncProps) =>
    modal.confirm({
      ...designSpecConfirmProps,
      title: t('misctext.prompt'),
      okText: t('misctext.ok'),
      cancelText: t('misctext.cancel'),
      ...options,
    });
}
