import { isFunction } from './isFunction.ts';

/** What a page's script can run in. The native runtimes render without a web view. */
export type Runtime = 'webView' | 'nativeGlobals' | 'nativeModules' | 'unknown';

const webViewNames = ['localStorage', 'location', 'navigator', 'XMLHttpRequest'];
const nativeGlobalNames = ['__nativeConfig__', '__nativeOptions__', '__nativeRequire__'];
const nativeModuleNames = ['config', 'requireModule', 'document'];

/** Whether the object has a property of each name, its own or an inherited one. */
export function snifferMachine(names: readonly string[], target: unknown): boolean {
  return names.every((name) => {
    try {
      return name in (target as object);
    } catch {
      // Some hosts throw for what a page may not touch.
      return false;
    }
  });
}

export function whichOneRuntime(scope: object = globalThis): Runtime {
  const { window, nativeRuntime, callNativeFunction } = scope as Record<string, unknown>;
  if (window && snifferMachine(webViewNames, window)) return 'webView';
  if (isFunction(callNativeFunction) && snifferMachine(nativeGlobalNames, scope)) {
    return 'nativeGlobals';
  }
  if (nativeRuntime && snifferMachine(nativeModuleNames, nativeRuntime)) return 'nativeModules';
  return 'unknown';
}
