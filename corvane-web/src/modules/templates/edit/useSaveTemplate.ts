import { type EitherResult, mayHaveArrived, ok } from 'corvane-err-utils';
import { useRef } from 'react';
import { useCoreSDK } from '#web/hooks/index.ts';
import { uploadAttachmentsResolver } from '../images/uploadAttachmentsResolver.ts';
import { type TemplateContent, toDraftId } from './templateContent.ts';

/** `templateId` is what publishing replaces, if that is known. */
type Draft = { id: string; templateId?: string };

export function useSaveTemplate() {
  const { templateSDK, accessTokenManager, accountEndpoint } = useCoreSDK();
  /** What was published without a response that confirms it. */
  const unconfirmed = useRef<Draft & { editedId: string; name: string; body: string }>(undefined);

  /** A draft that was published although the response got lost is gone: its template gets another. */
  async function findDraft(editedId: string): Promise<EitherResult<Draft>> {
    const last = unconfirmed.current;
    if (last?.editedId !== editedId) return ok({ id: editedId });
    const published = await templateSDK.findPublishedTemplate(last);
    if (published.isErr()) return published;
    const templateId = published.value;
    if (!templateId) return ok({ id: last.id, templateId: last.templateId });
    const draft = toDraftId(await templateSDK.createTemplateDraftByTemplateId({ templateId }));
    return draft.applyOnOk((id) => ({ id, templateId }));
  }

  /** Resolves to the id of the published template. Stops at the first step that fails. */
  async function saveTemplate(edited: TemplateContent): Promise<EitherResult<string>> {
    const { templateName: name, subject, recipientList, extensions, scope } = edited;
    const draft = await findDraft(edited.id);
    if (draft.isErr()) return draft;
    const { id } = draft.value;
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
    const published = await templateSDK.publishTemplateDraft({ id });
    if (published.isErr() && mayHaveArrived(published.value)) {
      unconfirmed.current = { ...draft.value, editedId: edited.id, name, body: body.value };
    }
    return published.applyOnOk((template) => template.id);
  }
  return { saveTemplate };
}
