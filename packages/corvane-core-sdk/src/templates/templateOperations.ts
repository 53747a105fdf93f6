import { type EitherResult, mayHaveArrived, ok } from 'corvane-err-utils';
import type { SdkDeps } from '../base/sdkDeps.ts';
import { toBareText } from '../base/toBareText.ts';
import { withoutValue } from '../base/withoutValue.ts';
import {
  type TemplateMessage,
  type TemplateScope,
  type TemplateType,
  toServiceMessage,
  toServiceScope,
  toServiceType,
  toTemplateDetail,
} from './templateRecords.ts';

type Deps = Pick<SdkDeps, 'requestClient' | 'globalEventBus'>;
type ById = { id: string };

export function createTemplateDraftByMailId(
  { requestClient }: Deps,
  { type, mailId, name = '' }: { type: TemplateType; mailId: string; name?: string },
) {
  const draft = { type: toServiceType(type), isDraft: true, mailId, name };
  return requestClient.request('CreateMailTemplate', draft);
}

export function createTemplateDraftByContent(
  { requestClient }: Deps,
  params: { type: TemplateType; message: Partial<TemplateMessage>; name?: string },
) {
  return requestClient.request('CreateMailTemplate', {
    type: toServiceType(params.type),
    isDraft: true,
    message: toServiceMessage(params.message),
    name: params.name ?? '',
  });
}

/** Publishing the draft replaces the template or, with `asNewOfType`, creates another one. */
export function createTemplateDraftByTemplateId(
  { requestClient }: Deps,
  { templateId, asNewOfType }: { templateId: string; asNewOfType?: TemplateType },
) {
  const type = asNewOfType && toServiceType(asNewOfType);
  return requestClient.request('CopyMailTemplateToDraft', { id: templateId, type });
}

export async function getTemplateDetail({ requestClient }: Deps, { id }: ById) {
  return (await requestClient.request('GetMailTemplateDetail', { id })).applyOnOk(toTemplateDetail);
}

export async function getTemplateAttachments({ requestClient }: Deps, { id }: ById) {
  const response = await requestClient.request('ListMailTemplateAttachments', { id });
  return response.applyOnOk(({ attachments = [] }) => attachments);
}

/** Resolves to a path on the account's API origin. */
export async function getTemplateAttachmentDownloadUrl(
  { requestClient }: Deps,
  params: ById & { attachmentId: string },
) {
  const response = await requestClient.request('GetMailTemplateAttachmentDownloadUrl', params);
  return response.applyOnOk(({ location }) => location);
}

/** Resolves to the URL that takes the attachment's bytes in a PUT request. */
export async function createUploadAttachmentSession(
  { requestClient }: Deps,
  params: ById & { attachment: { name: string; size: number; contentId?: string } },
) {
  const response = await requestClient.request('CreateUploadAttachmentSession', params);
  return response.applyOnOk(({ uploadUrl }) => uploadUrl);
}

/** Writes a draft. Whatever the message lacks is emptied. */
export function updateTemplate(
  { requestClient }: Deps,
  params: ById & {
    name?: string;
    message: Partial<TemplateMessage>;
    scope?: Partial<TemplateScope>;
  },
) {
  const { body = '', to = [], cc = [], bcc = [], ...rest } = params.message;
  const message = toServiceMessage({ ...rest, body, to, cc, bcc });
  const template = { name: params.name ?? '', message, scope: toServiceScope(params.scope) };
  return requestClient.request('UpdateMailTemplate', { id: params.id, template });
}

export async function updateTemplatePermission(
  deps: Deps,
  { id, scope }: ById & { scope: TemplateScope },
) {
  const parameters = { id, scope: toServiceScope(scope) };
  const response = await deps.requestClient.request('UpdateMailTemplateScope', parameters);
  if (response.isOk()) deps.globalEventBus.emit('TemplatesUpdated', {});
  return withoutValue(response);
}

export async function publishTemplateDraft(deps: Deps, { id }: ById) {
  const response = await deps.requestClient.request('PublishMailTemplate', { id });
  if (response.isOk()) {
    deps.globalEventBus.emit('TemplatesUpdated', {});
    // The template's name may have changed.
    deps.globalEventBus.emit('RecentTemplateListUpdated', {});
  }
  return response;
}

/** A draft as it was published. */
export interface SentTemplate extends ById {
  type: TemplateType;
  /** The template that it replaces, if it doesn't become a new one. */
  templateId?: string;
  name: string;
  body: string;
}

/**
 * For a draft whose publishing got no response. Unless it is still a draft, `templateId` is the template
 * that it has become, which may have been deleted or changed since.
 */
export async function findPublishedTemplate(
  deps: Deps,
  { id, type, templateId, name, body }: SentTemplate,
): Promise<EitherResult<{ isDraft: boolean; templateId?: string }>> {
  const draft = await getTemplateDetail(deps, { id });
  if (draft.isOk()) return ok({ isDraft: true, templateId });
  if (mayHaveArrived(draft.value)) return draft;
  if (templateId) return ok({ isDraft: false, templateId });
  const query = { type: toServiceType(type), keyword: name, offset: 0, limit: 100 };
  const found = await deps.requestClient.request('SearchMailTemplates', query);
  if (found.isErr()) return found;
  for (const template of found.value.templates ?? []) {
    if (!template.id || !template.isOwner || template.name !== name) continue;
    const detail = await getTemplateDetail(deps, { id: template.id });
    if (detail.isErr() && mayHaveArrived(detail.value)) return detail;
    const isSame = detail.isOk() && toBareText(detail.value.message.body) === toBareText(body);
    if (isSame) return ok({ isDraft: false, templateId: template.id });
  }
  return ok({ isDraft: false });
}

export async function deleteTemplate(deps: Deps, { id }: ById) {
  const response = await deps.requestClient.request('DeleteMailTemplate', { id });
  if (response.isOk()) deps.globalEventBus.emit('TemplatesUpdated', {});
  return response;
}

/** Resolves to the id of a hidden mail, which the caller deletes permanently once it has served. */
export async function copyTemplateToMail({ requestClient }: Deps, { id }: ById) {
  const response = await requestClient.request('CopyMailTemplateToMail', { id });
  return response.applyOnOk(({ mailId }) => mailId);
}

async function changeRecentList(
  { requestClient, globalEventBus }: Deps,
  key: 'AddRecentUsedTemplate' | 'RemoveRecentUsedTemplate',
  id: string,
) {
  const response = await requestClient.request(key, { id });
  if (response.isOk()) globalEventBus.emit('RecentTemplateListUpdated', {});
  return withoutValue(response);
}

export const addRecentUsedTemplate = (deps: Deps, { id }: ById) =>
  changeRecentList(deps, 'AddRecentUsedTemplate', id);

export const deleteRecentUsedTemplate = (deps: Deps, { id }: ById) =>
  changeRecentList(deps, 'RemoveRecentUsedTemplate', id);
