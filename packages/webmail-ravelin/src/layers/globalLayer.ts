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
    if (!layers.has(id) && definition) {
      layers.set(id, createLayer(definition, { cfg_global_layer: 1 }));
    }
    return layers.get(id) as Created | undefined;
  },

  tryGetGlobalLayer(id: string): Component | undefined {
    return layers.get(id);
  },

  disposeGlobalLayer(id: string): void {
    layers.get(id)?.dispose();
    layers.delete(id);
  },
};
