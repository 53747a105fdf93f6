/*
 * Keeps layers by id for each owner, so that repeated requests share one layer while it is usable.
 * The layers are in a `WeakMap` outside the owner, which does not keep the owner alive. Disposing
 * the owner disposes the layers still in its map.
 */
import { createMixin } from '../class/Mixin.ts';
import type { Component } from '../component/Component.ts';
import type { EventTargetMembers } from '../events/eventTarget.ts';
import { createLayer, type LayerDefinition } from './layerConfig.ts';

export interface LocalLayerMembers {
  /** The layer with this id. It is created if there is none, and again once it is being hidden. */
  getLocalLayer<Created extends Component = Component>(
    id: string,
    definition: LayerDefinition<Created>,
  ): Created;
  getLocalLayerIfExist(id: string): Component | undefined;
  disposeLayer(id: string): void;
}

declare module '../events/KitEvents.ts' {
  interface KitEvents {
    CreateLocalLayer: { layerId: string; layer: Component };
  }
}

const layersByOwner = new WeakMap<object, Map<string, Component>>();

/** Layers that belong to an object. */
export const LocalLayer = createMixin<LocalLayerMembers, EventTargetMembers>({
  mixinName: 'LocalLayer',

  dispose() {
    const layers = layersByOwner.get(this);
    layersByOwner.delete(this);
    for (const layer of layers?.values() ?? []) layer.dispose();
  },

  members: {
    getLocalLayer<Created extends Component>(id: string, definition: LayerDefinition<Created>) {
      const layers = layersByOwner.get(this) ?? new Map<string, Component>();
      layersByOwner.set(this, layers);
      const existing = layers.get(id);
      // A reused layer keeps its first configuration; `definition` is ignored here.
      if (existing && !existing.objectDisposed && !existing.isHiding()) return existing as Created;

      const layer = createLayer(definition);
      layers.set(id, layer);
      layer.on('AfterHide', () => {
        // While the old layer is hiding, a new one may have taken its id. Without this check, the
        // old layer's late `AfterHide` would remove the new one from the map.
        if (layers.get(id) === layer) layers.delete(id);
      });
      // Fired only for a new layer, and after it is stored, so a handler can already find it by
      // its id.
      this.fire('CreateLocalLayer', { layerId: id, layer });
      return layer;
    },

    getLocalLayerIfExist(id) {
      const layer = layersByOwner.get(this)?.get(id);
      // Unlike `getLocalLayer`, this can also return a layer that is being hidden.
      return layer?.objectDisposed ? undefined : layer;
    },

    disposeLayer(id) {
      layersByOwner.get(this)?.get(id)?.dispose();
      layersByOwner.get(this)?.delete(id);
    },
  },
});
