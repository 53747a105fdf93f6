import { ENV_ENUM, type Platform } from './enums.ts';

export interface ChannelEvent {
  namespace: string;
  eventName: string;
  data: unknown;
  /** The host repeats an event from before the subscription. */
  isCached?: boolean;
}

/** What the Pallwick messaging product puts on the window of a page that it shows. */
export interface PallwickBridge {
  platform: Exclude<Platform, 'notInPallwick'>;
  /** The version of the host, in numbers with dots. */
  version: string;
  language: string;
  invoke(name: string, params: object): Promise<unknown>;
  /** Calls the listener with every event of the channels that the page has subscribed to. */
  onChannelEvent?(listener: (event: ChannelEvent) => void): void;
}

declare global {
  var pallwick: PallwickBridge | undefined;
}

export interface Environment {
  platform: Platform;
  version: string;
  language: string;
}

export const getBridge = (): PallwickBridge | undefined => globalThis.pallwick;

export function getENV(): Environment {
  const bridge = getBridge();
  if (!bridge) return { platform: ENV_ENUM.NOT_IN_PALLWICK, version: '', language: '' };
  const { platform, version, language } = bridge;
  return { platform, version, language };
}

export const getUA = (): string => globalThis.navigator?.userAgent ?? '';
