import { useComponentToImperativeAPI, useRunningFn } from 'corvane-component';
import type { MailBoxDisplayItem } from 'corvane-utils';
import { useCallback, useId, useState } from 'react';
import {
  CorVaneButton,
  CorVaneModal,
  ErrorResult,
  ellipsisTextInMiddle,
  SpinLoading,
} from '#web/components/index.ts';
import {
  useAsyncResult,
  useCoreSDK,
  useFormBackup,
  useShowError,
  useTrackUnsavedEdits,
  useUnfinishedEntry,
  useUnsavedEdits,
  useUserAgent,
} from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { ContactSelectInput } from '#web/modules/people/index.ts';
import { joinSentences, listSeparator } from '#web/utils/strings.ts';
import { Muted } from '../picker/pickerStyles.ts';
import { Fields, LabeledData } from './dialogParts.tsx';

type SharedFile = { owner: string; fileId: string; fileName: string };

export function useShareNetDriveFileModal() {
  const { show, ctxHolder } = useComponentToImperativeAPI(ShareFileModal);
  return { showShareFileModal: show, modalPlaceholder: ctxHolder };
}

function ShareFileModal({ owner, fileId, fileName, onFinish }: SharedFile & { onFinish(): void }) {
  const { t } = useTranslation();
  const { driveSDK } = useCoreSDK();
  const { message } = useUserAgent();
  const showError = useShowError();
  const edits = useUnsavedEdits();
  const toastKey = useId();
  const [recipients, setRecipients] = useState<readonly MailBoxDisplayItem[]>([]);
  /** Whoever leaves them there has read why. */
  const [refusedRecipients, setRefusedRecipients] = useState(recipients);
  const recipientsEmails = recipients.map(({ addr }) => addr);
  const { result: info, reload } = useAsyncResult(
    useCallback(() => driveSDK.getNetDriveFileInfo({ owner, fileId }), [driveSDK, owner, fileId]),
  );
  const shortName = ellipsisTextInMiddle({ text: fileName, maxLength: 48, ellipsisStr: '…' });
  const current = info?.isOk() ? info.value.shareInfo.recipientList : undefined;

  const [isSharing, share] = useRunningFn(async () => {
    // The button stays enabled: pressing it is what completes an address that is still being typed.
    if (recipients.length === 0) return void message.error(t('drive.share.empty'));
    const result = await driveSDK.shareNetDriveFile({ owner, fileId, recipientsEmails });
    if (result.isErr()) return showError(result.value, 'drive.share.failed', toastKey);
    const { successRecipientsEmailsList: shared, failRecipientsEmailsList: refused } = result.value;
    const success = shared.length > 0 && t('drive.share.success', { count: shared.length });
    if (refused.length === 0) {
      void message.success({ content: success, key: toastKey });
      edits.clear();
      return onFinish();
    }
    const failure = t('drive.share.refused', { emails: refused.join(listSeparator()) });
    const content = joinSentences(success, failure, result.value.msg);
    void message.error({ content, key: toastKey });
    const others = recipients.filter(({ addr }) => !shared.includes(addr));
    setRecipients(others);
    setRefusedRecipients(others);
    reload();
  });

  const unfinished = useUnfinishedEntry<readonly MailBoxDisplayItem[]>(edits);
  useFormBackup({
    id: `driveShare:${fileId}`,
    edits,
    readContent: () => unfinished.read() ?? recipients,
    values: recipients,
    restore: (kept) => setRecipients((current) => [...kept, ...current]),
  });
  const hasRecipients = recipients.length > 0 && recipients !== refusedRecipients;
  useTrackUnsavedEdits(hasRecipients || unfinished.exists, {
    isSaving: isSharing,
    ownEdits: edits,
  });

  async function unshare(email: string) {
    const change = { owner, fileId, recipientsEmails: [email] };
    const result = await driveSDK.unshareNetDriveFile(change);
    if (result.isErr()) return showError(result.value, 'drive.share.stop.failed');
    reload();
  }

  return (
    <CorVaneModal
      open
      size="S"
      titleOption={{ title: t('drive.share.title', { fileName: shortName }), closable: true }}
      contentStyle={{ height: 280 }}
      okText={t('drive.share')}
      okButtonProps={{ loading: isSharing }}
      onOk={share}
      onCancel={() => edits.confirmLeave(onFinish)}
    >
      <Fields>
        <ContactSelectInput
          autoFocus
          placeholder={t('drive.share.recipients')}
          aria-label={t('drive.share.recipients')}
          value={recipients}
          onChange={setRecipients}
          onTyping={unfinished.note}
        />
        <Muted>{t('drive.share.hint')}</Muted>
        <strong>{t('drive.share.current')}</strong>
        {!info && <SpinLoading />}
        {info?.isErr() && <ErrorResult noImage errorCode={info.value.code} reload={reload} />}
        {current?.length === 0 && <Muted>{t('drive.share.nobody')}</Muted>}
        {current?.map(({ name, email }) => (
          <LabeledData
            key={email}
            label={<span title={email}>{name || email}</span>}
            value={
              <CorVaneButton
                type="link"
                size="small"
                aria-label={t('drive.share.stop', { name: name || email })}
                onClick={() => unshare(email)}
              >
                {t('misctext.share.to.delete')}
              </CorVaneButton>
            }
          />
        ))}
      </Fields>
    </CorVaneModal>
  );
}
