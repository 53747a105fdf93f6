import { useComponentToImperativeAPI } from 'corvane-component';
import { ContactFolderPermission } from 'corvane-core-sdk';
import { GlobalErrCode } from 'corvane-err-utils';
import { useId } from 'react';
import { CorVaneModal, ErrorMessage, RetryNotice } from '#web/components/index.ts';
import {
  succeeded,
  UnsavedEditsContext,
  useCoreSDK,
  useUnsavedEdits,
  useUserAgent,
} from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { lowerCaseFirstLetter } from '#web/utils/index.ts';
import { listSeparator } from '#web/utils/strings.ts';
import { useContactsFoldersInfo } from '../data/listHooks.ts';
import { getContactFolderName } from '../peopleNavigation.ts';
import { LoadFailure } from '../tab/paneParts.tsx';
import { SharePanel } from './SharePanel.tsx';

type Change = { emails: readonly string[]; permission: string };

function ContactFolderShareModal({
  folderId,
  onCancel,
}: {
  folderId: string;
  onCancel: () => void;
}) {
  const { t } = useTranslation();
  const { peopleSDK } = useCoreSDK();
  const { message } = useUserAgent();
  const { dataList, error, reload } = useContactsFoldersInfo();
  const folder = dataList.find(({ id }) => id === folderId);
  const edits = useUnsavedEdits();
  const failureKey = useId();

  async function send(change: Change, describe: (failedEmails: readonly string[]) => string) {
    const changed = await peopleSDK.changeContactFolderShareTo({ folderId, ...change });
    if (changed.isOk()) {
      message.destroy(failureKey);
      return succeeded;
    }
    const { code, message: text, failedEmails } = changed.value;
    const content = <ErrorMessage code={code} message={text || describe(failedEmails)} t={t} />;
    void message.error({ content, key: failureKey });
    // The rest is applied, and a retry would be refused again.
    return { isSuccess: code === GlobalErrCode.PEOPLE_CHANGE_FOLDER_SHARE_TO_PARTIAL_FAILED };
  }

  const onChangePermission = (change: Change) =>
    send(change, (failed) =>
      t('misctext.share.to.failed.message', {
        successCount: Math.max(0, change.emails.length - failed.length),
        failedCount: failed.length,
        failedList: failed.join(listSeparator()),
      }),
    );
  const onRemovePermission = ({ emails }: Pick<Change, 'emails'>) =>
    send({ emails, permission: ContactFolderPermission.None }, () =>
      t('misctext.action.failed', {
        actionDesc: lowerCaseFirstLetter(t('misctext.share.to.delete')),
      }),
    );

  const name = folder ? getContactFolderName(folder, t) : '';
  return (
    <CorVaneModal
      open
      hideFooter
      size="S"
      titleOption={{ title: t('people.share.title', { name }), closable: true }}
      contentStyle={{ minHeight: 300 }}
      onCancel={() => edits.confirmLeave(onCancel)}
    >
      {error && !folder ? (
        <LoadFailure error={error} reload={reload} />
      ) : (
        <UnsavedEditsContext value={edits}>
          {error && <RetryNotice onRetry={reload} />}
          <SharePanel
            folderId={folderId}
            shareList={folder?.shareACLList ?? []}
            permissionList={[
              { permission: ContactFolderPermission.Read, desc: t('people.share.read') },
              { permission: ContactFolderPermission.ReadWrite, desc: t('people.share.readWrite') },
            ]}
            onChangeItems={onChangePermission}
            onRemoveItems={onRemovePermission}
          />
        </UnsavedEditsContext>
      )}
    </CorVaneModal>
  );
}

const AwaitedModal = ({ folderId, onFinish }: { folderId: string; onFinish: () => void }) => (
  <ContactFolderShareModal folderId={folderId} onCancel={onFinish} />
);

export function useContactFolderSharePanel() {
  const { show, ctxHolder } = useComponentToImperativeAPI(AwaitedModal);
  return { showSharePanel: show, contextHolder: ctxHolder };
}
