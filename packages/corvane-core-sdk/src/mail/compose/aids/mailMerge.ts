/*
 * Uploads the files of a mail merge: the sheet with the recipients, and the attachments meant for
 * single owners. Both functions first convert the `File` to the form that the current
 * environment's requests need, and return early if that fails.
 */
import { type EitherResult, ok } from 'corvane-err-utils';
import { convertToEnvironmentRelatedFileType, type RequestResponse } from 'corvane-request-routes';
import type { SdkDeps } from '../../../base/sdkDeps.ts';

type Deps = Pick<SdkDeps, 'requestClient'>;

/** A non-empty `errors` means that the service refused the sheet. */
export type MailMergeSheet = RequestResponse<'MailMergeUploadFile'>;
export type MailMergeAttachment = Required<RequestResponse<'MailMergeUploadAttachment'>>;

/** Uploads the sheet of a mail merge, which the service parses and checks. */
export async function mailMergeUploadFile(
  { requestClient }: Deps,
  sheet: File,
  rcptColumnName: string,
  variables?: string[],
  attachmentColumnName?: string,
): Promise<EitherResult<MailMergeSheet>> {
  const file = await convertToEnvironmentRelatedFileType(sheet);
  if (file.isErr()) return file;
  const response = await requestClient.request('MailMergeUploadFile', {
    file: file.value,
    rcptColumnName,
    attachmentColumnName,
    variables,
  });
  // Only the named fields are passed on. `columns` stays undefined when the service sends none, so
  // callers must allow for that.
  return response.applyOnOk(({ fileId, columns, warnings, errors }) => ({
    fileId,
    columns: columns?.map(({ name, data, errorMessages, errorValues }) => ({
      name,
      data,
      errorMessages,
      errorValues,
    })),
    warnings,
    errors,
  }));
}

/** Uploads a personalised attachment. Resolves to nothing when the service kept no file. */
export async function mailMergeUploadAttachment(
  { requestClient }: Deps,
  attachment: File,
  owner: string,
): Promise<EitherResult<(MailMergeAttachment & { owner: string }) | undefined>> {
  const file = await convertToEnvironmentRelatedFileType(attachment);
  if (file.isErr()) return file;
  const response = await requestClient.request('MailMergeUploadAttachment', { file: file.value });
  if (response.isErr()) return response;
  // The local file's name and size stand in where the service leaves them out, which lets the
  // result have every field of `MailMergeAttachment`.
  const { fileId, fileName = attachment.name, size = attachment.size } = response.value;
  // The `owner` isn't part of the request; it is only attached to the result, so the caller can
  // tell whose file this is.
  return ok(fileId ? { fileId, fileName, size, owner } : undefined);
}
