import { useRunningFn } from 'corvane-component';
import { GlobalErrCode } from 'corvane-err-utils';
import type { ImportantMailInfo } from 'corvane-request-routes';
import {
  CorVaneModal,
  DesignSpecButtonTextProvider,
  ErrorResult,
  SpinLoading,
} from '#web/components/index.ts';
import { useShowError, useUserAgent } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { Contributions, type CustomRuleResource } from '#web/service/contributions/index.ts';
import { EventShield } from '../../shared/EventShield.tsx';
import { CustomRuleList } from './CustomRuleList.tsx';
import { ImportantMailForm } from './ImportantMailForm.tsx';
import { useImportantMailInfo } from './useImportantMailInfo.ts';

type ModalProps = { onClose: () => void };

export function ImportantMailRuleModal({ onClose }: ModalProps) {
  const render = (customRules?: CustomRuleResource) => (
    <ImportantMailRuleModalContent onClose={onClose} customRules={customRules} />
  );
  return (
    <EventShield>
      <Contributions
        place="mail.importantRules"
        props={{ children: render }}
        otherwise={render()}
      />
    </EventShield>
  );
}

/** Without `customRules`, that section is left out. */
function ImportantMailRuleModalContent({
  onClose,
  customRules,
}: ModalProps & { customRules?: CustomRuleResource }) {
  const { t } = useTranslation();
  const { message } = useUserAgent();
  const showError = useShowError();
  const { data, reload, updateImportantMailInfo } = useImportantMailInfo();

  const [isSaving, save] = useRunningFn(async (values: ImportantMailInfo) => {
    const result = await updateImportantMailInfo(values);
    if (result.isErr()) {
      const code = GlobalErrCode.MAIL_UPDATE_IMPORTANT_MAIL_INFO_ALL_FAILED;
      showError({ code, reason: result.value.reason }, 'mail.updateImportantMailInfo.failed');
      return;
    }
    void message.success(t('mail.updateImportantMailInfo.success'));
    onClose();
  });

  function renderModalContent() {
    const { error, value } = data;
    const style = { height: 208 };
    if (error) return <ErrorResult noImage errorCode={error.code} reload={reload} style={style} />;
    if (!value) return <SpinLoading style={style} />;
    return (
      <ImportantMailForm info={value} isSaving={isSaving} onSave={save} onCancel={onClose}>
        {customRules && <CustomRuleList {...customRules} />}
      </ImportantMailForm>
    );
  }

  const titleOption = { title: t('mail.importantMailRules'), closable: true };
  return (
    <CorVaneModal
      open
      hideFooter
      size="S"
      titleOption={titleOption}
      okButtonProps={{ loading: isSaving }}
      onCancel={onClose}
    >
      <DesignSpecButtonTextProvider>{renderModalContent()}</DesignSpecButtonTextProvider>
    </CorVaneModal>
  );
}
