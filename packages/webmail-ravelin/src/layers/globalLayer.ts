import type { Component } from '../component/Component.ts';
import { createLayer, type LayerDefinition } from './layerConfig.ts';

const layers = new Map<string, Component>();

/** Layers that the whole page shares. They stay when they are hidden. */
export const globalLayer = {
  /** Creates the layer if there is none with this id and there is a definition. */
  getGlobalLayer<Created extends Component = Component>(
    id: string,
    definition?: LayerDefinition<Created> | null,
  ): Created | undefined {
    const existing = globalLayer.tryGetGlobalLayer(id);
    if (existing || !definition) return existing as Created | undefined;
    const layer = createLayer(definition, { cfg_global_layer: 1 });
    layers.set(id, layer);
    return layer;
  },

  tryGetGlobalLayer(id: string): Component | undefined {
    const layer = layers.get(id);
    // A layer that was opened from another one is disposed with it.
    return layer?.objectDisposed ? undefined : layer;
  },

  disposeGlobalLayer(id: string): void {
    layers.get(id)?.dispose();
    layers.delete(id);
  },
};
