/*
 * Decides for each attachment which operations the user gets, and carries them out. Policies, the
 * disabled state and the attachment's own abilities are combined in getOperations, which the list
 * calls for every item; an operation left undefined is not offered. Previewing opens a viewer over
 * the attachments that can be shown, downloading first fetches a link, and adding, retrying and
 * deleting go to the composer.
 */
import {
  type ComposeAttachment,
  isExternalAttachment,
  isInternalAttachment,
} from 'corvane-core-sdk';
import {
  convertIAttachmentToFilePreviewOption,
  resolvePreviewTitle,
  useFilePreview,
} from '#web/components/filePreview/index.ts';
import {
  useAccessPolicyPermissions,
  useAppLanguage,
  useCoreSDK,
  useFeatureSet,
  useLateDownload,
  useLateOpening,
  useLocalAttachmentPicker,
  useOpenForeignLink,
} from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { type AttachmentTarget, attachFiles } from './AttachmentTarget.ts';
import { isMissingFile } from './attachmentTexts.ts';
import {
  type AttachmentOperations,
  ComposeAttachmentList,
  Failure,
} from './ComposeAttachmentList.tsx';
import { useExpiredFiles } from './useExpiredFiles.ts';

export interface ComposeAttachmentsProps {
  composer: AttachmentTarget;
  attachments: readonly ComposeAttachment[];
  compact?: boolean;
  disabled?: boolean;
}

/** The attachments with their actions. The page gives them padding and a scrolling area. */
export function ComposeAttachments(props: ComposeAttachmentsProps) {
  const { composer, attachments, compact, disabled } = props;
  const { t } = useTranslation();
  const sdk = useCoreSDK();
  const language = useAppLanguage().current.language.key;
  const { externalAttachmentApi } = useFeatureSet();
  const startDownload = useLateDownload();
  const openForeignLink = useOpenForeignLink();
  const startOpening = useLateOpening();
  const getExpired = useExpiredFiles(attachments);
  const policy = useAccessPolicyPermissions();
  const { permission, forceAsBigAttachment } = useLocalAttachmentPicker();
  // `disabled` stops adding, retrying and deleting. Preview and download do not change the mail
  // and stay available.
  const mayAdd = permission === 'allowed' && !disabled;
  /** Once chosen, a missing file takes its own place. */
  const addMissing = () => attachFiles(composer, { forceAsBigAttachment });
  const mayDownload = policy.mailAndAttachmentDownloadAndShare === 'allowed';
  const { show, previewNode } = useFilePreview({
    printDisabled: policy.mailPrint !== 'allowed',
    disableSelectionAndContextMenu: !mayDownload,
  });

  // The viewer gets every attachment that it can show, not just the clicked one, and focusedKey
  // picks where it starts. Files that are external or known only by a download link are left out.
  function preview(focusedKey: string) {
    const texts = { unsupportedMessage: t('preview.prompt.unsupported') };
    const entries = attachments.flatMap(({ id, filename, payload, getPreviewMeta }) =>
      getPreviewMeta && payload && isInternalAttachment(payload) && !('downloadUrl' in payload)
        ? {
            uniqueKey: id,
            title: resolvePreviewTitle(filename),
            // Wrapped in a function, so that building the list converts nothing yet.
            option: () => convertIAttachmentToFilePreviewOption(sdk, payload, language, texts),
          }
        : [],
    );
    show({ focusedKey, entries });
  }

  async function download({ id, filename, getDownloadUrl }: ComposeAttachment) {
    // Both are prepared before the first await, while the click is still being handled, because
    // browsers may refuse to open a window later. Which one is used depends on the type of the
    // link, known only afterwards.
    const downloadWhenAwaited = startDownload();
    const openWhenAwaited = startOpening();
    // Without getDownloadUrl the link is undefined and neither branch runs. A link of another type
    // must also begin with http: or https: to be opened.
    const link = await getDownloadUrl?.(sdk.accountEndpoint);
    if (link?.type === 'file') downloadWhenAwaited(sdk.accountId, link.url, filename);
    // The link of a forwarded file was written by the mail's sender.
    else if (link && /^https?:/i.test(link.url)) {
      openWhenAwaited({ name: filename, id, open: () => openForeignLink({ url: link.url }) });
    }
  }

  function getOperations(attachment: ComposeAttachment): AttachmentOperations {
    const { id, payload, isBigAttachment, getPreviewMeta, getDownloadUrl } = attachment;
    const onDelete = disabled ? undefined : () => composer.removeAttachment(id);
    if (payload && isExternalAttachment(payload)) {
      const render = externalAttachmentApi?.find(({ appId }) => appId === payload.appId)?.render;
      // If no renderer has this appId, the spread adds nothing and only onDelete remains. It
      // stands last so that it replaces an onDelete from onAccess, even with undefined when
      // disabled.
      return { ...render?.onAccess(payload), tag: render?.getTag?.(payload), onDelete };
    }
    const expired = getExpired(attachment);
    const canPreview = getPreviewMeta && policy.attachmentPreview === 'allowed';
    // On a click on the item itself, onAdd goes before onPreview.
    return {
      onDelete,
      onAdd: mayAdd && isMissingFile(attachment) ? addMissing : undefined,
      onRetry: attachment.canRetry && !disabled ? () => composer.retryAttachment(id) : undefined,
      onPreview: canPreview ? () => preview(id) : undefined,
      onDownload: getDownloadUrl && mayDownload ? () => download(attachment) : undefined,
      tag: expired ? (
        <Failure>{expired}</Failure>
      ) : (
        isBigAttachment && t('compose.label.attach.big')
      ),
    };
  }

  return (
    <>
      <ComposeAttachmentList
        attachments={attachments}
        getOperations={getOperations}
        attachmentItemVariant={compact ? 'compact' : 'default'}
      />
      {previewNode}
    </>
  );
}
