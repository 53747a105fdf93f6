import { type SentTemplate, toBareText } from 'corvane-core-sdk';
import { type EitherResult, ok } from 'corvane-err-utils';
import { useRef } from 'react';
import { useCoreSDK } from '#web/hooks/index.ts';
import { uploadAttachmentsResolver } from '../images/uploadAttachmentsResolver.ts';
import { type SentDraft, type TemplateContent, toDraftId } from './templateContent.ts';

const toWords = (html: string) => toBareText(html).replaceAll('<img>', '');

/** Whether the editor has kept the name or the text of what it had sent. */
function isStillMeant({ name, body }: SentDraft, { templateName, content }: TemplateContent) {
  const words = toWords(content);
  return name === templateName || (words !== '' && words === toWords(body));
}

export function useSaveTemplate() {
  const { templateSDK, accessTokenManager, accountEndpoint } = useCoreSDK();
  /** What the editor has sent to be published last. It may have arrived although nothing confirms it. */
  const lastSent = useRef<SentDraft>(undefined);

  /** A draft that was published although the response got lost is gone: its template gets another. */
  async function findDraft(
    edited: TemplateContent,
  ): Promise<EitherResult<Pick<SentTemplate, 'id' | 'templateId'>>> {
    const last = lastSent.current;
    // A mail whose template comes back may be saved as the other type now.
    if (last?.type !== edited.type) return ok(edited);
    // After a sudden end, the editor has another draft, with the present files.
    const isRestored = last.editedId !== edited.id;
    if (isRestored && !isStillMeant(last, edited)) return ok(edited);
    const published = await templateSDK.findPublishedTemplate(last);
    if (published.isErr()) return published;
    const { isDraft, templateId } = published.value;
    if (isRestored && (isDraft || !templateId)) return ok(edited);
    if (isDraft) return ok(last);
    const draft = templateId
      ? await templateSDK.createTemplateDraftByTemplateId({ templateId })
      : await startAnew(edited);
    return toDraftId(draft).applyOnOk((id) => ({ id, templateId }));
  }

  /** For a template that was deleted or changed on another device. Its files would be missing. */
  const startAnew = async ({ type, files = [] }: TemplateContent) =>
    files.length > 0 ? ok({}) : templateSDK.createTemplateDraftByContent({ type, message: {} });

  /**
   * Resolves to the id of the published template. Stops at the first step that fails. `backUp` stores
   * `lastSent`, as the application may end before the response.
   */
  async function saveTemplate(
    edited: TemplateContent,
    backUp: (() => Promise<unknown>) | undefined,
  ): Promise<EitherResult<string>> {
    const { type, templateName: name, subject, recipientList, extensions, scope } = edited;
    const draft = await findDraft(edited);
    if (draft.isErr()) return draft;
    const { id, templateId } = draft.value;
    const body = await uploadAttachmentsResolver({
      templateSDK,
      accessTokenManager,
      apiOrigin: accountEndpoint.apiOrigin,
      templateId: id,
      content: edited.content,
      inlineAttachments: edited.inlineAttachments,
    });
    if (body.isErr()) return body;
    const message = { ...recipientList, subject, body: body.value, extensions };
    const updated = await templateSDK.updateTemplate({ id, name, message, scope });
    if (updated.isErr()) return updated;
    lastSent.current = { id, type, templateId, name, body: body.value, editedId: edited.id };
    await backUp?.();
    return (await templateSDK.publishTemplateDraft({ id })).applyOnOk((template) => template.id);
  }
  return { saveTemplate, lastSent };
}
