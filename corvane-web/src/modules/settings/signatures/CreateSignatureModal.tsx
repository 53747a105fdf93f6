import { useComponentToImperativeAPI } from 'corvane-component';
import { CorVaneModal } from '#web/components/index.ts';
import { useCoreSDK, useUnsavedEdits, useUserAgent } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { useSettingsFeedback } from '../frame/index.ts';
import {
  type SignatureSubmission,
  WebmailPersonalSignatureEditor,
} from './WebmailPersonalSignatureEditor.tsx';

type Existing = { existing?: { id: string; signature: SignatureSubmission } };

/** Creates a signature, or edits an existing one. */
function CreateSignatureModal({ existing, onFinish }: Existing & { onFinish: () => void }) {
  const { t } = useTranslation();
  const { settingsSDK } = useCoreSDK();
  const { message } = useUserAgent();
  const edits = useUnsavedEdits();
  const { checkAction } = useSettingsFeedback();
  const titleKey = existing ? 'setting.signature.edit.label' : 'setting.signature.create.label';

  async function save(submission: SignatureSubmission) {
    const subject = submission.subject.trim();
    if (!subject) return void message.error(t('setting.signature.create.subject.empty.tip'));
    if (JSON.stringify(submission) === JSON.stringify(existing?.signature)) return onFinish();
    const saved = await settingsSDK.savePersonalSignature({
      id: existing?.id,
      subject,
      isHtml: true,
      content: submission.htmlContent,
      ...submission.defaultApplyToType,
    });
    if (checkAction(saved, titleKey)) onFinish();
  }

  const cancel = () => edits.confirmLeave(onFinish);

  return (
    <CorVaneModal
      open
      size="L"
      hideFooter
      titleOption={{ title: t(titleKey), closable: true }}
      onCancel={cancel}
    >
      <WebmailPersonalSignatureEditor
        initial={existing?.signature}
        submitLabel={t('settings.copy.mail.mail051043')}
        onOk={save}
        onEdit={edits.mark}
        onCancel={cancel}
      />
    </CorVaneModal>
  );
}

/** Both openers resolve when the dialog closes. */
export function useCreateSignatureModal() {
  const { show, ctxHolder } = useComponentToImperativeAPI<Existing>(CreateSignatureModal);
  return {
    contextHolder: ctxHolder,
    createSignature: () => show({}),
    editSignature: (id: string, signature: SignatureSubmission) =>
      show({ existing: { id, signature } }),
  };
}
