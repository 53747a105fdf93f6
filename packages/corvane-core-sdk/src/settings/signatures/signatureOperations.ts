import { type EitherResult, mayHaveArrived, ok } from 'corvane-err-utils';
import { SignatureDefaultType } from 'corvane-interface';
import type { RequestParameters } from 'corvane-request-routes';
import { malformedResponse } from '../../base/checkResponse.ts';
import type { SdkDeps } from '../../base/sdkDeps.ts';
import { DeafultTypeToItemKeyMap, DefaultTypeToRPCTypeMap } from './signatureEntries.ts';

type Deps = Pick<SdkDeps, 'requestClient' | 'globalEventBus'>;

/**
 * The new signature whose response got lost. The service may have created it, so a second attempt
 * must not create another. Each SDK instance has its own event bus.
 */
const unconfirmedSignatures = new WeakMap<
  SdkDeps['globalEventBus'],
  { subject: string; content: string }
>();

/** The id of the signature that an earlier attempt has created, if it did. */
async function findCreatedSignature({
  requestClient,
  globalEventBus,
}: Deps): Promise<EitherResult<string | undefined>> {
  const sent = unconfirmedSignatures.get(globalEventBus);
  if (!sent) return ok(undefined);
  const response = await requestClient.request('SettingGeneralGetSignatureExtList', {});
  return response.applyOnOk(
    ({ dataList = [] }) =>
      dataList.find(({ subject, content }) => subject === sent.subject && content === sent.content)
        ?.id,
  );
}

/** Creates a personal signature, or changes the one with the given id. */
export async function saveSignature(
  deps: Deps,
  signature: {
    id?: string;
    subject: string;
    isHtml: boolean;
    content: string;
    isNewDefault: boolean;
    isResponseDefault: boolean;
  },
): Promise<EitherResult<undefined>> {
  const { requestClient, globalEventBus } = deps;
  const { subject, isHtml, content, isNewDefault, isResponseDefault } = signature;
  const known = signature.id ? ok(signature.id) : await findCreatedSignature(deps);
  if (known.isErr()) return known;
  const id = known.value;
  const slots = Object.values(SignatureDefaultType)
    .filter((slot) => signature[DeafultTypeToItemKeyMap[slot]])
    .map((slot) => DefaultTypeToRPCTypeMap[slot]);
  const response = await requestClient.request('SettingGeneralSaveSignatureExt', {
    signature: JSON.stringify({ id, mailId: id, subject, html: isHtml, content, body: content }),
    defaultTypesChecked: JSON.stringify(slots),
  });
  if (response.isErr()) {
    if (!id && mayHaveArrived(response.value)) {
      unconfirmedSignatures.set(globalEventBus, { subject, content });
    }
    return response;
  }
  if (!signature.id) unconfirmedSignatures.delete(globalEventBus);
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
