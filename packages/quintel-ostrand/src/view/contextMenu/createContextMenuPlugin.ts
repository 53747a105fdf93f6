import type { Plugin } from '../../engine/index.ts';
import { contextMenu } from './contextMenu.ts';
import { runMenuAction } from './runMenuAction.ts';

/** The usual entries of a text field's menu, for the plug-in that shows one. */
export const createContextMenuPlugin = (): Plugin => ({
  fallback: {
    contextMenu: (controller, next) => contextMenu(controller.configs)(controller, next),
    onAction: (action, controller, next) =>
      runMenuAction(action, controller) ? controller : next(),
  },
});
