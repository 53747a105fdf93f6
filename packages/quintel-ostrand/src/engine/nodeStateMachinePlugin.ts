import { Element } from '../model/index.ts';
import { keysBelow } from './dirtyKeys.ts';
import type { Plugin } from './Plugin.ts';

/** Tells the controller at each flush which nodes may have gone for good. */
export function createNodeStateMachinePlugin(): Plugin {
  return {
    key: 'ostrand:node-state-machine',
    onChange: (controller, next) => {
      for (const operation of controller.operations) {
        if (operation.type !== 'remove_node' || !(operation.node instanceof Element)) continue;
        for (const key of keysBelow(operation.node)) controller.addNodeKeysToBeCleared(key);
      }
      return next();
    },
  };
}
