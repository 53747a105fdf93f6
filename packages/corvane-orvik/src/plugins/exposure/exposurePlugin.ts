import type { Core } from '../../core/Core.ts';
import type { Fields } from '../../core/values.ts';
import type { AutologConfig } from '../../dom/autolog/types.ts';
import { DOMReady } from './DOMReady.ts';
import { getDispatcher, init } from './registry.ts';

/** How long a user has to see an element. */
const defaultDurationMs = 1000;

export interface ExposurePluginConfig {
  /** The record of an element that came into view; undefined when it isn't to be logged. */
  toRecord: (element: Element) => Fields | undefined;
  duration?: number;
  /** "manual" reports elements whose mark says so, the others also each named area. */
  exposure?: AutologConfig['exposure'];
}

/** Logs each element whose mark requests it, once it has been in view for a while. */
export function ORVIKPluginExposure(tracker: Core, config?: ExposurePluginConfig): void {
  if (!config) return;
  const { toRecord, duration = defaultDurationMs, exposure = 'manual' } = config;
  const selectors = ['[data-autolog*="exp=true"]', '[data-autolog-container]'];
  DOMReady(() => {
    const attributes = ['data-autolog', 'data-autolog-container'];
    init({ debug: tracker.getConfig('debug') === true, attributes });
    getDispatcher()?.addExposureListener({
      selector: exposure === 'manual' ? selectors[0] : selectors.join(),
      duration,
      onExposure({ element }) {
        const record = toRecord(element);
        if (record) tracker.log('autolog', record);
      },
    });
  });
}
