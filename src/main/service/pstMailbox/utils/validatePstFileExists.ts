import { type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';

export async function validatePstFileExists(
  path: string,
  { checkFileExists }: { checkFileExists(path: string): Promise<EitherResult<boolean>> },
): Promise<EitherResult<undefined>> {
  const exists = await checkFileExists(path);
  if (exists.isErr()) return exists;
  if (exists.value) return ok();
  const code = GlobalErrCode.PST_CREATE_ACCOUNT_FILE_NOT_EXIST;
  return err({ code, reason: `PST file not found at path: ${path}` });
}
