import type { ModalFuncProps } from 'antd';
import { designSpecConfirmProps, useCorVaneModal } from '#web/components/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';

/** A confirmation that stays open and busy until its `onOk` has finished. */
export function useSecurityConfirm() {
  const { t } = useTranslation();
  const [modal, confirmHolder] = useCorVaneModal();
  function confirm(options: ModalFuncProps) {
    modal.confirm({
      ...designSpecConfirmProps,
      title: t('misctext.prompt'),
      okText: t('misctext.ok'),
      cancelText: t('misctext.cancel'),
      ...options,
    });
  }
  return { confirm, confirmHolder };
}
