/*
 * Rewrites the parenthesised part of a user agent so that the normalized device model leads its
 * fields. A text without a parenthesis, or without a semicolon after it, comes back unchanged.
 */
import { normalizeDeviceModel } from './deviceModel.ts';

/** Puts the device's model first among the system's facts in a user agent. */
export function buildDesktopUserAgent({
  userAgent,
  deviceModel = '',
}: {
  userAgent: string;
  deviceModel?: string | undefined;
}): string {
  const model = normalizeDeviceModel(deviceModel);
  // Without a parenthesis, `indexOf` gives -1 and `start` becomes 0.
  const start = userAgent.indexOf('(') + 1;
  const separator = userAgent.indexOf(';', start);
  if (!model || start === 0 || separator < 0) return userAgent;

  const end = userAgent.indexOf(')', separator);
  const head = userAgent.slice(0, start);
  if (end < 0) return `${head}${model}; ${userAgent.slice(start)}`;

  const fields = userAgent
    .slice(start, end)
    .split(';')
    .map((field) => field.trim())
    .filter((field) => field !== '');
  const others = fields.filter((field) => field !== model);
  // `M1; X11; M1` has three fields but one other, so it is rebuilt as `M1; X11`.
  if (fields[0] === model && others.length === fields.length - 1) return userAgent;
  return `${head}${[model, ...others].join('; ')}${userAgent.slice(end)}`;
}
