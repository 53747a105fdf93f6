/*
 * Keeps one context and one dispatcher on `globalThis`, where every copy of the tracker finds
 * them; until `init` has run, `getDispatcher` returns undefined.
 */
import { Dispatcher, type DispatcherContext, type ExposureConfig } from './Dispatcher.ts';
import { PubSub } from './PubSub.ts';

interface ExposureRegistry extends DispatcherContext {
  dispatcher: Dispatcher;
}

const page = globalThis as { __ORVIK_AUTOLOG_EXP__?: ExposureRegistry };

/** Starts watching, once for all copies of the tracker in the page. */
export function init(globalConfig: ExposureConfig = {}): void {
  // The first caller's settings stay in force; those of later calls are dropped.
  if (page.__ORVIK_AUTOLOG_EXP__) return;
  const context = { globalConfig, cacheSelectorNameMap: new Map(), pubSub: new PubSub() };
  page.__ORVIK_AUTOLOG_EXP__ = { ...context, dispatcher: new Dispatcher(context) };
}

export const getDispatcher = (): Dispatcher | undefined => page.__ORVIK_AUTOLOG_EXP__?.dispatcher;
