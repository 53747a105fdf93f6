/*
 * Lets React draw inside widgets that the editor kit creates and disposes on its own schedule.
 * Each live widget puts its element into a small store, the component hook subscribes to that
 * store and makes a portal for each element, and the toolbar hook registers a button of that
 * widget type. Nothing shows until the caller renders ctxHolder.
 */
import { type ReactNode, useMemo, useState, useSyncExternalStore } from 'react';
import { createPortal } from 'react-dom';
import { BaseObject, Component, type ComponentConfig } from 'webmail-ravelin';
import type { Editor, EditorPluginClass } from 'webmail-ravelin/editor';

/** The elements of a component's live instances. */
function createNodeCollection() {
  let nodes: readonly HTMLElement[] = [];
  const listeners = new Set<() => void>();
  const update = (next: readonly HTMLElement[]) => {
    // Each change must bring a new array, because React compares snapshots by identity; changing
    // the old one in place would not render again.
    nodes = next;
    for (const listener of listeners) listener();
  };
  return {
    get: () => nodes,
    add: (node: HTMLElement) => update([...nodes, node]),
    remove: (node: HTMLElement) => update(nodes.filter((other) => other !== node)),
    subscribe(listener: () => void) {
      listeners.add(listener);
      return () => void listeners.delete(listener);
    },
  };
}

/** A widget of the kit that shows React content. Render `ctxHolder` somewhere in the tree. */
export function useReactRavelinComponent({ render }: { render: () => ReactNode }) {
  // Class and store are made once and kept in state. A new class on each render would also rebuild
  // the memoized plug-in below.
  const [{ nodes, RavelinComponent }] = useState(() => {
    const collection = createNodeCollection();
    class RavelinReactBinding extends Component {
      static override className = 'RavelinReactBinding';

      override initialize(config: ComponentConfig): void {
        super.initialize(config);
        collection.add(this.el);
      }

      override dispose(): void {
        // The portal's element leaves the store before the base class disposes of the widget.
        collection.remove(this.el);
        super.dispose();
      }
    }
    return { nodes: collection, RavelinComponent: RavelinReactBinding };
  });
  const elements = useSyncExternalStore(nodes.subscribe, nodes.get);
  const ctxHolder = elements.map((element) => createPortal(render(), element, element.id));
  return { RavelinComponent, ctxHolder };
}

/** A plug-in that adds React content to the toolbar, under the name `toolbarKey`. */
export function useRavelinToolbarPlugin({
  pluginName,
  content,
}: {
  pluginName: string;
  content: ReactNode;
}) {
  const { RavelinComponent, ctxHolder } = useReactRavelinComponent({ render: () => content });
  const plugin = useMemo<EditorPluginClass>(
    () =>
      class extends BaseObject {
        static override className = `RavelinPlugin${pluginName}`;

        initPlugin(editor: Editor): void {
          editor.addButton({
            name: pluginName,
            cfg_component_html: `<div class="e_editor_toolbar_item" _id="${pluginName}"></div>`,
            cfg_component_type: RavelinComponent,
          });
        }
      },
    [pluginName, RavelinComponent],
  );
  return { plugin, toolbarKey: pluginName, ctxHolder };
}
