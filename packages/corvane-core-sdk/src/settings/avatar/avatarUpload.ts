/*
 * Uploads a picture and makes it the user's avatar in three steps: one post sends the file and
 * yields `l`, a second post turns that `l` into a `fid`, and the `fid` is saved in the user's
 * settings. Each step needs the result of the one before, so the chain stops at the first failure.
 * Failed posts come back as error results that share one code.
 */
import { type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';
import type { SdkDeps } from '../../base/sdkDeps.ts';
import { updateUserSettingAsync } from '../../globalConfig/userSettingOperations.ts';

type Deps = Pick<SdkDeps, 'getApiHostPrefix'>;
type Query = Record<string, string>;

const timeoutMs = 20_000;

const failure = (reason: string, cause?: unknown) =>
  err({ code: GlobalErrCode.GLOBAL_UPDATE_AVATAR_ERROR, reason, cause });

/** The upload path responds with form text, so these requests bypass the request client. */
async function post(deps: Deps, query: Query, body: Blob | undefined, reason: string) {
  // Covers the fetch, its timeout and the reading of the body, so a network failure becomes a
  // result instead of an exception.
  try {
    const url = `${deps.getApiHostPrefix()}/attachment/uploadex?${new URLSearchParams(query)}`;
    const response = await fetch(url, {
      method: 'POST',
      body,
      signal: AbortSignal.timeout(timeoutMs),
    });
    // A fetch also resolves for statuses such as 500, so the status needs its own check.
    if (!response.ok) return failure(reason, new Error(`HTTP status ${response.status}`));
    // The text "l=abc&msg=ok" becomes { l: 'abc', msg: 'ok' }. A field may be absent, hence the
    // partial type.
    const form: Partial<Query> = Object.fromEntries(new URLSearchParams(await response.text()));
    return ok(form);
  } catch (cause) {
    return failure(reason, cause);
  }
}

/** Uploads a picture; `l` is its temporary location. */
export async function uploadNormalAsync(deps: Deps, query: Query, file: Blob) {
  const result = await post(deps, query, file, 'send normal img request failed');
  return result.applyOnOk(({ msg, l }) => ({ msg, l }));
}

/** Turns an uploaded picture into an avatar; `fid` names it. */
export async function uploadAvatarAsync(deps: Deps, query: Query) {
  const result = await post(deps, query, undefined, 'send avatar size request failed');
  return result.applyOnOk(({ msg, fid }) => ({ msg, fid }));
}

/** Makes an already cropped picture the user's avatar. */
export async function updateAvatarAsync(
  deps: SdkDeps,
  { file }: { file: Blob },
): Promise<EitherResult<undefined>> {
  // A missing token becomes an empty string, because URLSearchParams would otherwise send the word
  // "undefined".
  const credentials = {
    e: await deps.getUserSettingField('email'),
    s: (await deps.getUserSettingField('attachToken')) ?? '',
  };
  const uploaded = await uploadNormalAsync(deps, credentials, file);
  if (uploaded.isErr()) return uploaded;
  const { l } = uploaded.value;
  // A successful HTTP status does not mean that the picture was accepted; the missing `l` shows
  // the refusal, and `msg` goes into the reason.
  if (!l) return failure(`The picture was refused: ${uploaded.value.msg}`);
  const avatar = await uploadAvatarAsync(deps, { ...credentials, et: 'avatar', l });
  if (avatar.isErr()) return avatar;
  const { fid, msg } = avatar.value;
  if (!fid) return failure(`The avatar was refused: ${msg}`);
  return updateUserSettingAsync(deps, { avatarAddr: fid });
}
