import { ENV_ENUM, getENV } from '../host/index.ts';

// biome-ignore lint/suspicious/noExplicitAny: each function has parameters of its own.
type JsApi = (...args: any[]) => unknown;
type JsApiStore = Record<string, JsApi>;

declare global {
  interface Window {
    /** The host functions that the top window offers to its frames. */
    JsApiFromTop?: JsApiStore;
  }
}

/** Whether the page runs in the Pallwick host, as far as `initJsApi` has found out. */
export let nowInPallwick = false;

/** The frame's own window where the top one is another site's. */
function getTopWindow(): Window {
  try {
    const { top } = window;
    void top?.JsApiFromTop;
    return top ?? window;
  } catch {
    return window;
  }
}

const createMissingApi =
  (name: string): JsApi =>
  (options?: { onFail?: (error: Error) => void }) => {
    const error = new Error(`未找到对应的jsapi ${name}`);
    options?.onFail?.(error);
    return Promise.reject(error);
  };

/** The top window registers functions of the host; its frames use them. Returns their lookup. */
export function initJsApi(functions: Readonly<JsApiStore> = {}): (name: string) => JsApi {
  const top = getTopWindow();
  const getApi = (name: string): JsApi | undefined => {
    const { JsApiFromTop = {} } = top;
    return Object.hasOwn(JsApiFromTop, name) ? JsApiFromTop[name] : undefined;
  };
  if (top === window) {
    nowInPallwick ||= getENV().platform !== ENV_ENUM.NOT_IN_PALLWICK;
    top.JsApiFromTop = Object.assign(top.JsApiFromTop ?? {}, functions);
  } else {
    const isPallwick = getApi('isPallwick');
    if (isPallwick) nowInPallwick = Boolean(isPallwick());
  }
  return (name) => getApi(name) ?? createMissingApi(name);
}
