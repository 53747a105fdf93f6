import { json } from '../http/ServiceResponse.ts';
import { keyServerPath } from './keyServer.ts';
import type { ServiceInterface } from './ServiceInterface.ts';

/**
 * Tells a client where the service lives; it handles every address, so that the login page can say
 * which ones it knows.
 */
export const autodiscover: ServiceInterface = ({ origin, secureOrigin }) => {
  const response = {
    services: [
      { service: 'webmail-server', url: `${origin}/` },
      { service: 'tamrix-coreapi', url: `${origin}/` },
      { service: 'corvane-gateway', url: `${origin}/` },
      { service: 'tamrix-sso', url: `${origin}/` },
      { service: 'tamrix-httppush', url: `${secureOrigin}/` },
      { service: 'tamrix-streamapi', url: `${origin}/` },
    ],
    extension: {
      OAuthEnable: 'true',
      browserLoginEnable: 'false',
      olym_server_url: `${origin}${keyServerPath}`,
      reader_allow_download_ete_secure: 'true',
      reader_allow_transfer_ete_secure: 'true',
    },
    site: 'local',
  };
  return ['GET', 'POST'].map((method) => ({
    method,
    path: '/autoDiscover',
    handle: () => json(response),
  }));
};
