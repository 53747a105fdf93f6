/*
 * Builds the sender list part of the settings SDK. Each list pairs a cached model getter with
 * actions that share its dependencies, so a change made by an action reaches the model through the
 * event bus. A model is created at the first read and released when the SDK is disposed or when a
 * read comes after more than a minute without one.
 */
import type { SdkDeps } from '../../base/sdkDeps.ts';
import { BlackWhiteListReactiveModel } from './BlackWhiteListReactiveModel.ts';
import {
  type BlackWhiteListDeps,
  createBlackWhiteListActions,
} from './blackWhiteListOperations.ts';

const MaxIdleMs = 60_000;

/** Caches a list's model for a minute after each read. */
export function createBlackWhiteListAPI<Model extends { dropFromCache(): void }>(
  createListRM: () => Model,
) {
  let cached: { model: Model; readAt: number } | undefined;

  function resetCache(): void {
    // Does nothing when no model is cached, so it can run repeatedly.
    cached?.model.dropFromCache();
    cached = undefined;
  }

  function getListRM(): Model {
    const now = Date.now();
    // The age is checked only here. No timer runs, so an idle model stays in memory until the next
    // read or disposal.
    if (cached && now - cached.readAt > MaxIdleMs) resetCache();
    cached = { model: cached?.model ?? createListRM(), readAt: now };
    return cached.model;
  }

  return { getListRM, resetCache };
}

export function createBlackWhiteListSDK(deps: BlackWhiteListDeps & Pick<SdkDeps, 'onDispose'>) {
  function createList(dataType: 'black' | 'white') {
    const api = createBlackWhiteListAPI(() => new BlackWhiteListReactiveModel(deps, dataType));
    deps.onDispose(api.resetCache);
    return { ...api, ...createBlackWhiteListActions(deps, dataType) };
  }
  const black = createList('black');
  const white = createList('white');
  return {
    getBlacklistRM: black.getListRM,
    getWhitelistRM: white.getListRM,
    addBlackList: black.add,
    addWhiteList: white.add,
    deleteBlackList: black.del,
    deleteWhiteList: white.del,
    clearBlackList: black.clear,
    clearWhiteList: white.clear,
  };
}
