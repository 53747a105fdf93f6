/*
 * Checks the round trip of page parameters through a URL's query, and the error code for each way
 * in which reading them can fail.
 */
import { GlobalErrCode } from 'corvane-err-utils';
import { expect, it, test } from 'vitest';
import { resolveAppViewParams, withPageLanguage } from './resolveAppViewParams.ts';

it('reads back what the main process wrote, plus signs and non-Latin letters included', () => {
  // A plus sign, an ampersand and a space would each be misread in a raw query, so they show that
  // the value is encoded and decoded exactly once.
  const params = { language: 'fr_FR', filePath: '/home/ann/R&D + café 中.eml' };
  const url = new URL('https://app.localhost/dist/index.html#mail');
  url.searchParams.set('app-view-params', JSON.stringify(params));
  expect(resolveAppViewParams(url.href).value).toEqual(params);
  const translated = withPageLanguage(url.href, 'pt_PT');
  expect(resolveAppViewParams(translated).value).toEqual({ ...params, language: 'pt_PT' });
  expect(new URL(translated).hash).toBe('#mail');
});

// The rows fail at successive steps: no absolute URL, no such parameter, and a value that isn't
// JSON. `%7B` decodes to a lone opening brace.
test.each([
  ['index.html?app-view-params={}', GlobalErrCode.RESOLVE_APP_VIEW_PARAMS_INVALID_URL],
  ['https://app.localhost/?other=1', GlobalErrCode.RESOLVE_APP_VIEW_PARAMS_KEY_NOT_FOUND],
  ['https://app.localhost/?app-view-params=', GlobalErrCode.JSON_PARSE_SYNTAX_ERROR],
  ['https://app.localhost/?app-view-params=%7B', GlobalErrCode.JSON_PARSE_SYNTAX_ERROR],
])('reports %s as an error record', (url, code) => {
  expect(resolveAppViewParams(url)).toMatchObject({ value: { code } });
});
