import { type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';
import { SignatureDefaultType } from 'corvane-interface';
import type { RequestParameters, SignatureRecord } from 'corvane-request-routes';
import { confirmIfLost } from 'corvane-utils';
import { CreationGuard } from '../../base/CreationGuard.ts';
import { malformedResponse } from '../../base/checkResponse.ts';
import type { SdkDeps } from '../../base/sdkDeps.ts';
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
): Promise<EitherResult<string | undefined>> {
  const key = 'SettingGeneralGetSignatureExtList';
  const response = await requestClient.request(key, {});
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
    )?.id,
  );
}

/** Creates a personal signature, or changes the one with the given id. */
export function saveSignature(
  deps: Deps,
  signature: SignatureToSave,
  { formId }: { formId?: string } = {},
): Promise<EitherResult<undefined>> {
  if (signature.id) return writeSignature(deps, signature, signature.id);
  return creations.create(deps.globalEventBus, {
    content: JSON.stringify(signature),
    formId,
    sent: signature,
    find: (earlier) => findSignatureLike(deps, earlier),
    save: (id) => writeSignature(deps, signature, id),
  });
}

async function writeSignature(
  deps: Deps,
  signature: SignatureToSave,
  id: string | undefined,
): Promise<EitherResult<undefined>> {
  const { requestClient, globalEventBus } = deps;
  const { subject, isHtml, content, isNewDefault, isResponseDefault } = signature;
  const slots = Object.values(SignatureDefaultType)
    .filter((slot) => signature[DeafultTypeToItemKeyMap[slot]])
    .map((slot) => DefaultTypeToRPCTypeMap[slot]);
  const response = await confirmIfLost(
    () =>
      requestClient.request('SettingGeneralSaveSignatureExt', {
        signature: JSON.stringify({
          id,
          mailId: id,
          subject,
          html: isHtml,
          content,
          body: content,
        }),
        defaultTypesChecked: JSON.stringify(slots),
      }),
    async () =>
      id
        ? (await findSignatureLike(deps, { ...signature, id })).applyOnOk((savedId) =>
            savedId ? { signature: { id: savedId, subject } } : undefined,
          )
        : ok(undefined),
  );
  if (response.isErr()) return response;
  const saved = response.value.signature;
  if (!saved) return malformedResponse('SettingGeneralSaveSignatureExt');
  globalEventBus.emit('PersonalSignatureItemUpdate', {
    prevId: signature.id,
    signatureId: saved.id,
    subject: saved.subject,
    isNewDefault,
    isResponseDefault,
  });
  return ok();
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
