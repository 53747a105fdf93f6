import { useCallback } from 'react';
import type { EngineController } from '../../engine/index.ts';
import { useControllerStatic } from '../controllerContext.ts';
import { getRawController } from '../rawController.ts';

/** The elements that an editor shows its leaves with. */
export const CONTROLLER_TO_KEY_DOM = new WeakMap<EngineController, Map<string, Element>>();

/** The editor whose content an element or a shadow root holds. */
export const ROOT_TO_CONTROLLER = new WeakMap<Node, EngineController>();

function getElements(observed: EngineController): Map<string, Element> {
  const controller = getRawController(observed);
  const elements = CONTROLLER_TO_KEY_DOM.get(controller) ?? new Map<string, Element>();
  CONTROLLER_TO_KEY_DOM.set(controller, elements);
  return elements;
}

/** Spares a search of the page where the root is known. */
export function getRegisteredElement(key: string, root: Node): Element | undefined {
  const controller = ROOT_TO_CONTROLLER.get(root);
  if (!controller) return undefined;
  const elements = getElements(controller);
  const element = elements.get(key);
  if (!element || element.isConnected) return element;
  elements.delete(key);
  return undefined;
}

/** The reference of an element that shows the leaf with this key. */
export const bindKey =
  (controller: EngineController, key: string) =>
  (element: Element | null): (() => void) => {
    const elements = getElements(controller);
    if (element) elements.set(key, element);
    return () => {
      if (elements.get(key) === element) elements.delete(key);
    };
  };

export function useOstrandKeyBindingRef(key: string): (element: Element | null) => () => void {
  const controller = useControllerStatic();
  return useCallback((element) => bindKey(controller, key)(element), [controller, key]);
}
