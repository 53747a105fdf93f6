/*
 * Asks the host for its function names and checks wanted names against them, keeping the first
 * successful answer for later calls.
 */
import { pallSdk } from './pallSdk.ts';

let cachedList: readonly string[] | undefined;

/** The names of all functions that the host offers. Only phones' hosts tell. */
export async function getAllJsApi(): Promise<readonly string[]> {
  if (cachedList) return cachedList;
  const modules = (await pallSdk._invoke('runtime.getModules')) as Record<string, string[]>;
  // Runs only after a successful answer, so a failure is asked again. `{ device: ['info'] }`
  // becomes `device.info`.
  cachedList = Object.entries(modules).flatMap(([module, names]) =>
    names.map((name) => `${module}.${name}`),
  );
  return cachedList;
}

export async function checkJsApi({
  jsApiList,
}: {
  jsApiList: readonly string[];
}): Promise<Record<string, boolean>> {
  const offered = await getAllJsApi();
  return Object.fromEntries(jsApiList.map((name) => [name, offered.includes(name)]));
}
