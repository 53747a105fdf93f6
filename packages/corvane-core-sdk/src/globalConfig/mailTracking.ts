import { NumericBoolean } from 'corvane-interface';
import type { ClientExtraInfo } from 'corvane-request-routes';
import { jsonParse } from 'corvane-spec';
import { zTypeGuard } from 'corvane-utils';
import * as z from 'zod/mini';

export interface MailTrackingConfig {
  mailTrackingEnableValue: NumericBoolean;
}

const isServiceTrackingConfig = zTypeGuard(z.object({ 'foreign-track': z.enum(['0', '1']) }));

/** The service sends the configuration either as a record or as its JSON. */
export function parseMailTrackingConfig(
  value: unknown,
): { 'foreign-track': NumericBoolean } | undefined {
  if (typeof value !== 'string') return isServiceTrackingConfig(value) ? value : undefined;
  const parsed = jsonParse(value);
  return parsed.isOk() && isServiceTrackingConfig(parsed.value) ? parsed.value : undefined;
}

export function parseServiceMailTrackingConfig(
  clientExtraInfo: ClientExtraInfo | undefined,
): MailTrackingConfig | undefined {
  const config = parseMailTrackingConfig(clientExtraInfo?.['x-tervix-mailtrack']);
  return config && { mailTrackingEnableValue: config['foreign-track'] };
}

export function booleanToMailTrackingConfig(
  isEnabled: boolean | undefined,
): MailTrackingConfig | undefined {
  if (isEnabled === undefined) return undefined;
  return { mailTrackingEnableValue: isEnabled ? NumericBoolean.True : NumericBoolean.False };
}
