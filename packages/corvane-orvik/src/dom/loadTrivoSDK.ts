/*
 * Adds the recorder's script element to the page and reports the outcome as a result value. A
 * recorder that is already present gives an error at once. Otherwise callers share one promise
 * kept at module level, so calls made while the script loads add no second element.
 */
import { type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';
import { pageGlobals } from './pageGlobals.ts';

export interface OutsideScript {
  src: string;
  /** The digest of its content, as the `integrity` of a script element. */
  integrity: string;
}

/** Loads the analytics service's recorder into the page, once. A changed script doesn't run. */
export function loadTrivoSDK({ src, integrity }: OutsideScript): Promise<EitherResult<undefined>> {
  if (pageGlobals.Wendrel) {
    console.error('Trivo SDK has been loaded. This operation will be ignored.');
    const reason = 'Trivo sdk has been loaded.';
    return Promise.resolve(err({ code: GlobalErrCode.LOG_TRIVO_ALREADY_LOADED, reason }));
  }
  loading ??= new Promise((resolve) => {
    function fail(): void {
      loading = undefined;
      const reason = 'Trivo SDK load failed.';
      console.error(reason);
      resolve(err({ code: GlobalErrCode.LOG_TRIVO_SDK_LOAD_ERROR, reason }));
    }
    // A relative `src` takes the page's scheme, so "/r.js" passes on an https page and fails on an
    // http one. Without a digest the browser would run the script unchecked.
    if (URL.parse(src, location.href)?.protocol !== 'https:' || !integrity) return fail();
    const script = document.createElement('script');
    Object.assign(script, { id: 'beacon-trivo', crossOrigin: 'anonymous', async: true });
    Object.assign(script, { integrity, src });
    script.onload = () => resolve(ok());
    // A digest mismatch ends here too. Clearing `loading` lets a later call try again.
    script.onerror = () => {
      script.remove();
      fail();
    };
    document.head.append(script);
  });
  return loading;
}

let loading: Promise<EitherResult<undefined>> | undefined;
