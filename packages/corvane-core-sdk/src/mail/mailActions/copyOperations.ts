import { type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';
import { convertToEnvironmentRelatedFileType } from 'corvane-request-routes';
import type { SdkDeps } from '../../base/sdkDeps.ts';
import { withoutValue } from '../../base/withoutValue.ts';

/** The gateway's id of a mail's content, which survives moves. */
export async function getMailStableMimeId(
  deps: SdkDeps,
  { mailId }: { mailId: string },
): Promise<EitherResult<string>> {
  const result = await deps.requestClient.request('GatewayLoadMail', {
    access: { accessTarget: await deps.getUserSettingField('loginEmail') },
    param: { mailId, fields: ['stableMimeId'] },
  });
  if (result.isErr()) return result;
  const stableMimeId = result.value.data?.mailItems?.stableMimeId;
  if (stableMimeId) return ok(stableMimeId);
  return err({
    code: GlobalErrCode.MAIL_GET_STABLEMIMEID_NOT_FOUND,
    reason: '[GatewayLoadMail] rpc response data no stableMimeId.',
  });
}

export async function copyMail(
  deps: SdkDeps,
  { mailId, targetFolderId }: { mailId: string; targetFolderId: string },
): Promise<EitherResult<unknown>> {
  const destinationEmail = await deps.getUserSettingField('loginEmail');
  const stableMimeId = await getMailStableMimeId(deps, { mailId });
  if (stableMimeId.isErr()) return stableMimeId;
  return deps.requestClient.request('CopyMail', {
    stableMimeId: stableMimeId.value,
    destinationEmail,
    destinationFolderId: targetFolderId,
  });
}

/** The imported mail shows with the next refresh. */
export async function importEmlFile(
  { requestClient }: SdkDeps,
  { folderId, file }: { folderId: string; file: File },
): Promise<EitherResult<undefined>> {
  const fileInfo = await convertToEnvironmentRelatedFileType(file);
  if (fileInfo.isErr()) return fileInfo;
  return withoutValue(
    await requestClient.request('MailImportEmlFile', { folderId, fileInfo: fileInfo.value }),
  );
}
