import type { ComposeMailValue, SmimeSendMailConfig } from 'corvane-core-sdk';
import { isValidRecipientAddress } from 'corvane-spec';
import type { ParseKeys } from 'i18next';
import { useEffect, useId } from 'react';
import { useCoreSDK, useUserAgent } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { useExpiredFiles } from '../attachments/useExpiredFiles.ts';
import type { Composer } from '../tabs/composeWindows.ts';
import { confirmPolicyTip } from './confirmPolicyTip.ts';
import { NameList } from './NameList.tsx';
import {
  findMergeFields,
  getAllRecipients,
  getFirstIncorrectlyFormattedRecipientField,
  getMissingAttachments,
  getNewAddedRecipients,
  type RecipientFieldName,
  type RecipientLists,
} from './sendChecks.ts';
import type { SendDialogs } from './useSendDialogs.ts';

/** What the page knows about a mail that is about to leave. */
export interface SendFacts {
  skipMissingAttachmentReminder?: boolean;
  /** The email addresses to which a mail merge goes. */
  sheetRecipients?: readonly string[];
  smimeConfig?: SmimeSendMailConfig;
}

export type FocusField = (field: RecipientFieldName | 'subject') => void;

/** What the user is told or asked before a mail is saved or sent. Each resolves to "go on". */
export function useSendQuestions({
  composer,
  mailData,
  initialValue,
  isRecipientNotFound,
  focusField,
  dialogs: { confirm, whenInUse },
}: {
  composer: Composer;
  mailData: RecipientLists;
  initialValue: ComposeMailValue | undefined;
  isRecipientNotFound: (email: string) => boolean;
  focusField: FocusField;
  dialogs: SendDialogs;
}) {
  const { t } = useTranslation();
  const { mailSDK } = useCoreSDK();
  const { message } = useUserAgent();
  const recipientToast = useId();
  const getExpired = useExpiredFiles(composer.value.attachments);
  const canBeSent =
    getAllRecipients(mailData).length > 0 && !getFirstIncorrectlyFormattedRecipientField(mailData);
  // Once the recipients are corrected, nobody needs to read what was wrong.
  useEffect(() => {
    if (!canBeSent) return () => message.destroy(recipientToast);
  }, [canBeSent, message, recipientToast]);

  async function confirmDespite(introKey: ParseKeys, names: string[], okKey: ParseKeys) {
    if (names.length === 0) return true;
    const content = <NameList intro={t(introKey)} names={names} />;
    const question = { title: t('misctext.prompt'), content, okText: t(okKey) };
    return (await confirm({ ...question, isFinal: okKey === 'compose.send.anyway' })).isConfirmed;
  }

  async function checkRecipients(): Promise<boolean> {
    // The sheet of a mail merge has the recipients.
    if (composer.getMailMergeFileId()) return true;
    const { mailData } = composer.value;
    const all = getAllRecipients(mailData);
    const invalidField = getFirstIncorrectlyFormattedRecipientField(mailData);
    if (all.length > 0 && !invalidField) return true;
    const address = all.find(({ email }) => !isValidRecipientAddress(email))?.email;
    // Looking up names takes a while. Whoever has moved on would take the mail for sent.
    await whenInUse();
    void message.error({
      key: recipientToast,
      content: invalidField
        ? t('compose.check.invalid.address', { address })
        : t('compose.check.no.recipient'),
    });
    focusField(invalidField ?? (mailData.separatedSend ? 'bcc' : 'to'));
    return false;
  }

  function confirmFailedUploads(okKey: ParseKeys) {
    const failed = composer.value.attachments.filter(({ status }) => status === 'FAILED');
    const names = failed.map(({ filename }) => filename);
    return confirmDespite('compose.check.failed.attachments', names, okKey);
  }

  /** Large files stand in a mail as links, to which its protection doesn't extend. */
  function confirmLinks(smimeConfig: SmimeSendMailConfig | undefined) {
    const { attachments, mailData } = composer.value;
    const { endToEndEncrypted, confidentialMailConfig } = mailData;
    const isProtected = endToEndEncrypted || confidentialMailConfig || smimeConfig?.encryptEnabled;
    const links = isProtected ? attachments.filter(({ isBigAttachment }) => isBigAttachment) : [];
    return confirmDespite(
      confidentialMailConfig?.operationForbidden
        ? 'compose.check.links.unusable'
        : 'compose.check.links',
      links.map(({ filename }) => filename),
      'compose.send.anyway',
    );
  }

  function confirmMissingAttachments() {
    // Saving a draft gives its attachments new keys, so those that are left go by their first ones.
    const initial = initialValue?.attachments ?? [];
    const currentIds = new Set(composer.value.attachments.map(({ id }) => id));
    const missing = getMissingAttachments(
      initial.flatMap(({ payload }) => payload ?? []),
      initial.flatMap(({ id, payload }) => (payload && currentIds.has(id) ? payload : [])),
    );
    const expired = composer.value.attachments.flatMap((attachment) => {
      const label = getExpired(attachment);
      return label ? `${attachment.filename} (${label})` : [];
    });
    const names = [...missing.map(({ filename }) => filename), ...expired];
    return confirmDespite('compose.check.missing.attachments', names, 'compose.send.anyway');
  }

  function confirmUnknownRecipients() {
    const added = getNewAddedRecipients(initialValue?.mailData ?? {}, composer.value.mailData);
    const emails = getAllRecipients(added).map(({ email }) => email);
    const unknown = emails.filter(isRecipientNotFound);
    return confirmDespite('compose.check.unknown.recipients', unknown, 'compose.send.anyway');
  }

  function confirmMergeFields() {
    // A mail merge fills them in, and asks about the others itself.
    const fields = composer.getMailMergeFileId() ? [] : findMergeFields(composer.value.mailData);
    return confirmDespite('compose.check.merge.fields', fields, 'compose.send.anyway');
  }

  async function confirmEmptySubject() {
    if (composer.value.mailData.subject.trim()) return true;
    const { isConfirmed } = await confirm({
      title: t('misctext.prompt'),
      content: t('compose.check.no.subject'),
      okText: t('compose.send.anyway'),
      isFinal: true,
    });
    if (!isConfirmed) focusField('subject');
    return isConfirmed;
  }

  return {
    checkRecipients,
    confirmSave: () => confirmFailedUploads('compose.save.anyway'),
    /** Everything that can be asked before the uploads have ended. */
    confirmSend: async ({ skipMissingAttachmentReminder = false }: SendFacts) =>
      (await checkRecipients()) &&
      (skipMissingAttachmentReminder || (await confirmMissingAttachments())) &&
      (await confirmUnknownRecipients()) &&
      (await confirmEmptySubject()) &&
      (await confirmMergeFields()),
    confirmFiles: async ({ sheetRecipients, smimeConfig }: SendFacts) =>
      (await confirmFailedUploads('compose.send.anyway')) &&
      (await confirmLinks(smimeConfig)) &&
      (await confirmPolicyTip(composer, { mailSDK, confirm, t, sheetRecipients })),
  };
}
