import { mergeTables } from '../utils/mergeTables.ts';
import { accountEndpoints } from './accountEndpoints.ts';
import { attachmentEndpoints } from './attachmentEndpoints.ts';
import { calendarEndpoints } from './calendarEndpoints.ts';
import { driveEndpoints } from './driveEndpoints.ts';
import { type RequestEffect, type RequestEndpoint, readParameter } from './endpoint.ts';
import { groupEndpoints } from './groupEndpoints.ts';
import { mailEndpoints } from './mailEndpoints.ts';
import { navigationEndpoints } from './navigationEndpoints.ts';
import { peopleEndpoints } from './peopleEndpoints.ts';
import { securityEndpoints } from './securityEndpoints.ts';
import { settingsEndpoints } from './settingsEndpoints.ts';
import { templateEndpoints } from './templateEndpoints.ts';

export type { Endpoint, RequestEffect, RequestEndpoint, ServiceInterfaceName } from './endpoint.ts';

const endpoints = mergeTables(
  mailEndpoints,
  navigationEndpoints,
  attachmentEndpoints,
  templateEndpoints,
  peopleEndpoints,
  groupEndpoints,
  calendarEndpoints,
  driveEndpoints,
  settingsEndpoints,
  securityEndpoints,
  accountEndpoints,
);

/** The name of one operation of the mail service. */
export type RequestKey = keyof typeof endpoints;

/**
 * Where each request goes and whether it only reads; clients and the development service both read
 * it here.
 */
export const requestEndpoints: Readonly<Record<RequestKey, RequestEndpoint>> = endpoints;

export const requestKeys = Object.keys(endpoints) as RequestKey[];

/** What a request does with these parameters. */
export function getRequestEffect(
  key: RequestKey,
  parameters: Readonly<Record<string, unknown>>,
): RequestEffect {
  const effect = requestEndpoints[key]?.effect;
  return typeof effect === 'function' ? effect(parameters) : effect;
}

/** What a write changes. Those with a common target are sent one after another. */
export function getWriteTargets(
  key: RequestKey,
  parameters: Readonly<Record<string, unknown>>,
): string[] {
  const { targets } = requestEndpoints[key];
  if (targets) return targets.flatMap((name) => identify(parameters[name] ?? name));
  return getRequestEffect(key, parameters) === 'write' ? [] : [key];
}

/** Returns the ids that a parameter holds, or the names of the settings that it changes. */
function identify(parameter: unknown): string[] {
  const value = readParameter(parameter);
  if (Array.isArray(value)) return value.flatMap(identify);
  if (typeof value !== 'object' || value === null) return [String(parameter)];
  const { items, id, email, popAccount, filterId }: Partial<Record<string, unknown>> = { ...value };
  const named = items ?? id ?? email ?? popAccount ?? filterId;
  return named === undefined ? Object.keys(value) : identify(named);
}
