import type { EitherResult } from 'corvane-err-utils';
import { useCoreSDK } from '#web/hooks/index.ts';
import { uploadAttachmentsResolver } from '../images/uploadAttachmentsResolver.ts';
import type { TemplateContent } from './templateContent.ts';

export function useSaveTemplate() {
  const { templateSDK, accessTokenManager, accountEndpoint } = useCoreSDK();

  /** Resolves to the id of the published template. Stops at the first step that fails. */
  async function saveTemplate(edited: TemplateContent): Promise<EitherResult<string>> {
    const { id, templateName: name, subject, recipientList, extensions, scope } = edited;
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
    return (await templateSDK.publishTemplateDraft({ id })).applyOnOk((published) => published.id);
  }
  return { saveTemplate };
}
