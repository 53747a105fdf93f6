import { type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';
import { SignatureDefaultType } from 'corvane-interface';
import type { RequestParameters, SignatureRecord } from 'corvane-request-routes';
import { type CreationForm, CreationGuard } from '../../base/CreationGuard.ts';
import type { SdkDeps } from '../../base/sdkDeps.ts';
import { toBareText } from '../../base/toBareText.ts';
import { saveListItem } from '../saveListItem.ts';
import { DeafultTypeToItemKeyMap, DefaultTypeToRPCTypeMap } from './signatureEntries.ts';

type Deps = Pick<SdkDeps, 'requestClient' | 'globalEventBus'>;

interface SignatureToSave {
  id?: string;
  subject: string;
  isHtml: boolean;
  content: string;
  isNewDefault: boolean;
  isResponseDefault: boolean;
}

const creations = new CreationGuard<SignatureToSave>();

/** A signature with an id is looked for under that id, which the service may have replaced. */
async function findSignatureLike(
  { requestClient }: Deps,
  { id, subject, content, ...defaults }: SignatureToSave,
): Promise<EitherResult<SignatureRecord | undefined>> {
  const key = 'SettingGeneralGetSignatureExtList';
  const response = await requestClient.request(key, { isCurrent: true });
  if (response.isErr()) return response;
  const { dataList = [], isKept } = response.value;
  if (isKept) {
    const code = GlobalErrCode.REQUEST_NETWORK_UNKNOWN_ERROR;
    return err({ code, reason: `[${key}] the kept list may lack the signature` });
  }
  const isReplaced = !dataList.some((stored) => stored.id === id);
  const hasDefaults = ({ defaultTypeSet = {} }: SignatureRecord) =>
    Object.values(SignatureDefaultType).every(
      (slot) =>
        Boolean(defaultTypeSet[DefaultTypeToRPCTypeMap[slot]]) ===
        defaults[DeafultTypeToItemKeyMap[slot]],
    );
  return ok(
    dataList.findLast(
      (stored) =>
        stored.subject === subject &&
        stored.content === content &&
        (!id || ((isReplaced || stored.id === id) && hasDefaults(stored))),
    ),
  );
}

/** Creates a personal signature, or changes the one with the given id. */
export async function saveSignature(
  deps: Deps,
  signature: SignatureToSave,
  form?: CreationForm,
): Promise<EitherResult<undefined>> {
  const saved = await saveListItem(deps, signature, {
    creations,
    form,
    identify: ({ subject, content }) => [subject, toBareText(content) && content],
    find: (sent) => findSignatureLike(deps, sent),
    write: (sent) => writeSignature(deps, sent),
  });
  if (saved.isErr()) return saved;
  const { isNewDefault, isResponseDefault } = signature;
  deps.globalEventBus.emit('PersonalSignatureItemUpdate', {
    prevId: signature.id,
    signatureId: saved.value.id,
    subject: saved.value.subject,
    isNewDefault,
    isResponseDefault,
  });
  return ok();
}

async function writeSignature(
  { requestClient }: Deps,
  { id, subject, isHtml, content, ...defaults }: SignatureToSave,
): Promise<EitherResult<Pick<SignatureRecord, 'id' | 'subject'>>> {
  const slots = Object.values(SignatureDefaultType)
    .filter((slot) => defaults[DeafultTypeToItemKeyMap[slot]])
    .map((slot) => DefaultTypeToRPCTypeMap[slot]);
  const response = await requestClient.request('SettingGeneralSaveSignatureExt', {
    signature: JSON.stringify({ id, mailId: id, subject, html: isHtml, content, body: content }),
    defaultTypesChecked: JSON.stringify(slots),
  });
  return response.applyOnOk(({ signature }) => signature);
}

export async function removeSignature(
  { requestClient, globalEventBus }: Deps,
  { signatureId }: { signatureId: string },
): Promise<EitherResult<undefined>> {
  const response = await requestClient.request('SettingGeneralRemoveSignature', { signatureId });
  if (response.isErr()) return response;
  globalEventBus.emit('PersonalSignatureItemsRemove', { removeSignatureIds: [signatureId] });
  return ok();
}

export async function saveBusinessSignatureInfo(
  { requestClient, globalEventBus }: Deps,
  info: RequestParameters<'SaveBusinessSignatureInfo'>,
): Promise<EitherResult<undefined>> {
  const response = await requestClient.request('SaveBusinessSignatureInfo', info);
  if (response.isErr()) return response;
  globalEventBus.emit('BusinessSignatureInfoUpdate', info);
  return ok();
}
