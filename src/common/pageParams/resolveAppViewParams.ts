import { type EitherResult, err, GlobalErrCode } from 'corvane-err-utils';
import { jsonParse } from 'corvane-spec';

const parameterName = 'app-view-params';

/** Reads what the main process told a page in its URL. */
export function resolveAppViewParams(pageUrl: string): EitherResult<unknown> {
  let url: URL;
  try {
    url = new URL(pageUrl);
  } catch (cause) {
    return err({
      code: GlobalErrCode.RESOLVE_APP_VIEW_PARAMS_INVALID_URL,
      reason: `Parse url failed. Given input: [${pageUrl}].`,
      cause,
    });
  }
  const value = url.searchParams.get(parameterName);
  if (value !== null) return jsonParse(value);
  return err({
    code: GlobalErrCode.RESOLVE_APP_VIEW_PARAMS_KEY_NOT_FOUND,
    reason: `Key [${parameterName}] not found in url ${url.href}.`,
  });
}

/** The URL with which the same page opens in another language. */
export function withPageLanguage(pageUrl: string, language: string): string {
  const params = resolveAppViewParams(pageUrl);
  if (params.isErr()) return pageUrl;
  const url = new URL(pageUrl);
  url.searchParams.set(
    parameterName,
    JSON.stringify(Object.assign({}, params.value, { language })),
  );
  return url.href;
}
