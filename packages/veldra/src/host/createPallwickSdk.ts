import { compareVersion } from './compareVersion.ts';
import { ERROR_CODE, LogLevel, type PallwickErrorCode, type Platform } from './enums.ts';
import { type Environment, getBridge } from './environment.ts';

interface PlatformRegistration {
  /** The lowest version of the host that has the function. */
  vs: string;
  /** Adds the default parameters to a call's. */
  paramsDeal?: (params: object) => object;
}

export type ApiRegistration = Partial<Record<Platform, PlatformRegistration>>;

export type PallwickLogger = (
  level: (typeof LogLevel)[keyof typeof LogLevel],
  message: string,
  details?: unknown,
) => void;

class PallwickError extends Error {
  override name = 'PallwickError';
  readonly code: PallwickErrorCode;

  constructor(code: PallwickErrorCode, message: string) {
    super(message);
    this.code = code;
  }
}

/** Calls the functions that the host offers to its pages. A call rejects when the host does. */
export function createPallwickSdk({
  getEnvironment,
  log,
}: {
  getEnvironment: () => Environment;
  log?: PallwickLogger;
}) {
  const registrations = new Map<string, ApiRegistration>();

  /** Calls a function that needs no registration. */
  async function _invoke(name: string, params: object = {}): Promise<unknown> {
    const bridge = getBridge();
    if (!bridge) {
      throw new PallwickError(ERROR_CODE.NOT_IN_PALLWICK, `${name} needs the Pallwick host`);
    }
    try {
      return await bridge.invoke(name, params);
    } catch (error) {
      log?.(LogLevel.WARN, `${name} failed`, error);
      throw error;
    }
  }

  return {
    _invoke,

    setAPI(name: string, registration: ApiRegistration): void {
      registrations.set(name, registration);
    },

    /** Calls a registered function with its default parameters, if this host is new enough. */
    async invokeAPI(name: string, params: object = {}): Promise<unknown> {
      const { platform, version } = getEnvironment();
      if (!getBridge()) return _invoke(name, params);
      const registration = registrations.get(name)?.[platform];
      if (!registration) {
        throw new PallwickError(ERROR_CODE.NOT_REGISTERED, `${name} isn't there on ${platform}`);
      }
      if (!compareVersion(version, registration.vs)) {
        const message = `${name} needs version ${registration.vs} of the host, not ${version}`;
        throw new PallwickError(ERROR_CODE.NOT_SUPPORTED, message);
      }
      return _invoke(name, registration.paramsDeal?.(params) ?? params);
    },
  };
}
