/*
 * Turns a template into message fields and attachments by way of a mail: the SDK copies the
 * template to a mail, `applyCopy` reads that mail and hands its content to `onUseTemplate`. The id
 * of the copy goes back to the caller even when a later step fails or the signal aborts, because
 * the copy exists by then.
 */
import type { AttachmentEntry } from 'corvane-core-sdk';
import { toPeople } from 'corvane-spec';
import { sanitizeForEditorDisplay } from 'editor-content/sanitize';
import { type CommandResult, failed, useCoreSDK, useShowError } from '#web/hooks/index.ts';
import type { TemplateFields } from './useApplyTemplateToCompose.tsx';

/** A template as a compose window takes it. Its images and files are those of a mail copy. */
export interface UsableTemplate {
  message: TemplateFields;
  attachments: readonly AttachmentEntry[];
}

export type OnUseTemplate = (template: UsableTemplate) => Promise<CommandResult>;

export function useApplyTemplate(onUseTemplate: OnUseTemplate) {
  const { templateSDK, mailSDK } = useCoreSDK();
  const showError = useShowError();

  async function applyCopy(mailId: string, signal: AbortSignal | undefined): Promise<boolean> {
    const mail = await mailSDK.getMailDetailAsync({ mailId });
    // Comes before the error check, so that an aborted call ends without a message.
    if (signal?.aborted) return false;
    if (mail.isErr()) {
      showError(mail.value, 'template.apply.failed');
      return false;
    }
    const { to, cc, bcc, subject, body, separatedSend, attachList } = mail.value;
    const message = {
      to: toPeople(to),
      cc: toPeople(cc),
      bcc: toPeople(bcc),
      subject,
      body: body && sanitizeForEditorDisplay(body),
      isSeparatedSend: separatedSend,
    };
    // The attachments are entries of the copied mail, which is why it isn't deleted here.
    return (await onUseTemplate({ message, attachments: attachList })).isSuccess;
  }

  /** Whatever the outcome, the caller has to delete the mail `templateCopyMailId`. */
  async function applyTemplate(
    id: string,
    signal?: AbortSignal,
  ): Promise<CommandResult & { templateCopyMailId?: string }> {
    const copy = await templateSDK.copyTemplateToMail({ id });
    if (copy.isErr()) {
      if (!signal?.aborted) showError(copy.value, 'template.apply.failed');
      return failed;
    }
    // An abort during the copying skips the rest, but the id is still returned below.
    const isSuccess = !signal?.aborted && (await applyCopy(copy.value, signal));
    // A template counts as used once `onUseTemplate` has succeeded, not when the user cancels
    // there.
    if (isSuccess) void templateSDK.addRecentUsedTemplate({ id });
    return { isSuccess, templateCopyMailId: copy.value };
  }
  return { applyTemplate };
}
