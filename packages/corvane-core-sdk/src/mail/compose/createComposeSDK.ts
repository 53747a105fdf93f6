import { getMailDownloadUrl } from '../../attachment/attachmentRequests.ts';
import { bindDeps } from '../../base/bindDeps.ts';
import { keepModel } from '../../base/keepModel.ts';
import type { SdkDeps } from '../../base/sdkDeps.ts';
import { getSendStatus } from './aids/getSendStatus.ts';
import { mailMergeUploadAttachment, mailMergeUploadFile } from './aids/mailMerge.ts';
import {
  type MailContactQuery,
  QueryMailContactListByKeywordReactiveModel,
} from './aids/QueryMailContactListByKeywordReactiveModel.ts';
import { quickCheckMail } from './aids/quickCheckMail.ts';
import { mayHaveLeft } from './drafts/backupStorage.ts';
import { LocalDraftListReactiveModel } from './drafts/LocalDraftListReactiveModel.ts';
import { createLocalDraftComposeMailReactiveModel } from './factories/localDraft.ts';
import {
  createComposeMailMergeRM,
  createComposeNewMailRM,
  createForwardAttachmentsComposeRm,
  createForwardNetDriveFilesComposeRM,
  createFowardAsAttachmentComposeRM,
  createSendAllComposeRM,
} from './factories/newMail.ts';
import {
  createComposeForwardRM,
  createComposeReplyRM,
  loadReplyRecipients,
} from './factories/replyAndForward.ts';
import {
  createComposeDraftMailRM,
  createMailMergeDraftComposeMailReactiveModel,
  createRecalledMailRM,
  createSendAgainComposeReactiveModel,
} from './factories/storedMail.ts';

/** Every factory returns its model at once. The content loads in the model's `init`. */
export function createComposeSDK(deps: SdkDeps) {
  return {
    ...bindDeps(deps, {
      createComposeNewMailRM,
      createComposeReplyRM,
      loadReplyRecipients,
      createComposeForwardRM,
      createFowardAsAttachmentComposeRM,
      createForwardAttachmentsComposeRm,
      createForwardNetDriveFilesComposeRM,
      createSendAllComposeRM,
      createSendAgainComposeReactiveModel,
      createComposeDraftMailRM,
      createRecalledMailRM,
      createComposeMailMergeRM,
      createComposeMailMergeDraftRM: createMailMergeDraftComposeMailReactiveModel,
      mailMergeUploadFile,
      mailMergeUploadAttachment,
      quickCheckMail,
      getSendStatus,
      getMailDownloadUrl,
    }),
    createLocalDraftComposeRM: (localDraftId: string) =>
      createLocalDraftComposeMailReactiveModel(deps, { localDraftId }),
    getLocalDraftListReactiveModel: keepModel(
      deps,
      () =>
        new LocalDraftListReactiveModel(
          deps.getDraftStorage,
          // The next start opens it again, unless it has left.
          (item) => !item.awaitsSave || !mayHaveLeft(item),
        ),
    ),
    getDraftSessionService: () => deps.draftSessionService,
    queryMailContactListByKeywordRM: (query: MailContactQuery) =>
      new QueryMailContactListByKeywordReactiveModel(deps, query),
  };
}
