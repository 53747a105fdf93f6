import * as z from 'zod/mini';
import type { ExtensionHost } from '../extensionTypes.ts';

const anyRecord = z.record(z.string(), z.unknown());

/** Any failure resolves to undefined: the watermark is then left out. */
export async function requestField(
  host: ExtensionHost,
  field: string,
  path: string,
  body?: object,
): Promise<unknown> {
  try {
    const response = await host.request.gateway(path, { method: body ? 'POST' : 'GET', body });
    return response.isOk() ? anyRecord.safeParse(response.value).data?.[field] : undefined;
  } catch {
    return undefined;
  }
}

/** Keeps the first call's promise, whatever its outcome. */
export function loadOnce<Value>(load: (host: ExtensionHost) => Promise<Value>) {
  let promise: Promise<Value> | undefined;
  return (host: ExtensionHost) => {
    promise ??= load(host);
    return promise;
  };
}

export async function hasPermission(host: ExtensionHost, name: string): Promise<boolean> {
  return (await requestField(host, name, `/v2/me?$select=${name}`)) === true;
}

export const createGetUserWatermarkPermissions = () =>
  loadOnce(async (host) => ({
    invisible: await hasPermission(host, 'quorvelAllowInvisibleWatermark'),
  }));
