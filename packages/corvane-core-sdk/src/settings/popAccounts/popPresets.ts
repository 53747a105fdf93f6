import type { EitherResult } from 'corvane-err-utils';
import type { RpcPopPreset } from 'corvane-request-routes';
import type { SettingsDeps } from '../SettingsModel.ts';
import { parsePort } from './popAccountInfo.ts';

/** The known servers of one mail domain. */
export interface PopServerConfig {
  hasGuide?: boolean;
  popServer?: string;
  popPort?: number;
  smtpServer?: string;
  smtpPort?: number;
  popSSLServer?: string;
  popSSLPort?: number;
  smtpSSLServer?: string;
  smtpSSLPort?: number;
}

function splitServer(server: string | undefined) {
  const pieces = server?.split(':') ?? [];
  return [pieces[0], pieces.length === 2 ? parsePort(pieces[1]) : undefined] as const;
}

export function buildConfigMap(
  presets: Record<string, RpcPopPreset>,
): Map<string, PopServerConfig> {
  return new Map(
    Object.entries(presets).map(([domain, { pop, pops, smtp, smtps, hasGuide }]) => {
      const [popServer, popPort] = splitServer(pop || pops);
      const [smtpServer, smtpPort] = splitServer(smtp || smtps);
      const [popSSLServer, popSSLPort] = splitServer(pops);
      const [smtpSSLServer, smtpSSLPort] = splitServer(smtps);
      return [
        domain,
        {
          hasGuide,
          popServer,
          popPort,
          smtpServer,
          smtpPort,
          popSSLServer,
          popSSLPort,
          smtpSSLServer,
          smtpSSLPort,
        },
      ];
    }),
  );
}

/** A domain without a preset gets the conventional host names and ports. */
export async function getPopConfig(
  { requestClient }: SettingsDeps,
  domain: string,
): Promise<EitherResult<PopServerConfig>> {
  const key = domain.trim().toLowerCase();
  const conventional = { pops: `pop.${key}:995`, smtps: `smtp.${key}:465` };
  const response = await requestClient.request('SettingGeneralGetPopPreset', {});
  return response.applyOnOk(
    ({ presets }) => buildConfigMap({ [key]: conventional, ...presets }).get(key) ?? {},
  );
}
