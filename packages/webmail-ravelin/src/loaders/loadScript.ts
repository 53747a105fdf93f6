import { Deferred } from '../deferred/Deferred.ts';
import { DeferredMonitor } from '../deferred/DeferredMonitor.ts';
import { LogCollector } from '../log/LogCollector.ts';

export interface LoadScriptOptions {
  /** The page's document by default. */
  doc?: Document;
  async?: boolean;
  /** In milliseconds. */
  timeout?: number;
  charset?: string;
  /** Loads the script again although it is there. */
  force?: boolean;
}

const defaultTimeoutMs = 10_000;
const loads = new Map<string, Deferred>();

/** Loads a script once for all callers; one that failed is loaded again. */
export function loadScript(address: string, options: LoadScriptOptions = {}): Deferred {
  if (!address) return Deferred.createRejectedDeferred();
  const latest = loads.get(address);
  if (latest && !latest.isRejected() && !options.force) return latest;

  const load = new Deferred({ cfg_disable_cancel: true });
  loads.set(address, load);
  try {
    const { doc = document, async = false, charset = 'utf-8' } = options;
    const script = doc.createElement('script');
    script.src = address;
    script.async = async;
    script.type = 'text/javascript';
    script.setAttribute('charset', charset);
    script.onload = () => load.resolve();
    script.onerror = () => load.reject();
    doc.head.append(script);
    DeferredMonitor.pushDeferred(load, options.timeout || defaultTimeoutMs);
  } catch (e) {
    LogCollector.pushLog({ e });
    load.reject();
  }
  return load;
}
