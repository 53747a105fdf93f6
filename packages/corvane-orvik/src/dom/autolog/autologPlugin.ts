/*
 * Turns presses on the page into 'autolog' events of a tracker. Creating the plug-in merges the
 * settings, registers the built-in rules and, if allowed, listens on the document. Each press then
 * goes through `run`, and only a record that comes back is logged.
 */
import type { Core } from '../../core/Core.ts';
import { isFields } from '../../core/values.ts';
import { isEdited } from '../isEdited.ts';
import { startListen } from '../startListen.ts';
import { addPlugin, dropEmpty } from './registry.ts';
import { autologPropsHandler, builtInRules } from './rules.ts';
import { run } from './run.ts';
import type { AutologConfig, AutologInstance } from './types.ts';

/**
 * Held on the global object, so separately bundled copies of this module share one record.
 */
const page = globalThis as { __orvik_plugin_autolog_listen?: Record<string, boolean> };

/** Whether a tracker may start or stop listening: a page listens once for each product id. */
export function shouldRun(tracker: Pick<Core, 'getConfig'>, isListening: boolean): boolean {
  // Trackers without a product id can't be told apart, so they are neither refused nor recorded.
  const pid = tracker.getConfig('pid');
  if (!pid) return true;
  page.__orvik_plugin_autolog_listen ??= {};
  const listening = page.__orvik_plugin_autolog_listen;
  if (isListening && listening[String(pid)]) {
    console.warn(`[orvik-autolog] pid(${pid}) 已被载入，请勿重复载入`);
    return false;
  }
  listening[String(pid)] = isListening;
  return true;
}

const defaults: AutologConfig = {
  click: 'all',
  exposure: 'manual',
  autoLoad: true,
  autologProps: ['data-autolog'],
  containerProps: ['data-autolog-container'],
  autologPropsHandler,
};

/** Logs clicks without code at each element. */
export function ORVIKPluginAutolog(
  tracker: Core,
  config: Partial<AutologConfig> = {},
): AutologInstance {
  // Later spreads win: defaults, then the tracker's settings, then `config`. Null in the tracker's
  // settings keeps the default.
  const ofTracker = tracker.getConfig('plugin_autolog');
  const instance: AutologInstance = {
    config: { ...defaults, ...(isFields(ofTracker) && dropEmpty(ofTracker)), ...config },
    registry: [],
    ruleList: [],
  };
  addPlugin(instance, builtInRules);
  // `autoLoad` is tested first, so an instance that doesn't listen leaves the product id free for
  // another.
  if (instance.config.autoLoad && shouldRun(tracker, true)) {
    startListen({ target: document, registeredListeners: {} }, ({ target }) => {
      if (!(target instanceof Element) || isEdited(target)) return;
      const record = run(instance, target, 'CLK');
      if (record) tracker.log('autolog', record);
    });
  }
  return instance;
}
