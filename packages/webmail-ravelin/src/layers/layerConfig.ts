import type { Component } from '../component/Component.ts';
import { clone } from '../utils/clone.ts';

export type LayerClass<Created extends Component = Component> = new (config: never) => Created;

/** A class of layers with its configuration. */
export interface LayerDefinition<Created extends Component = Component> {
  cfg_component_type?: LayerClass<Created>;
  cfg_component_args?: object;
  /** Short for `cfg_component_type`. */
  type?: LayerClass<Created>;
  /** Short for `cfg_component_args`. */
  args?: object;
}

/** Each layer has its own copy of the configuration. */
export function createLayer<Created extends Component>(
  definition: LayerDefinition<Created>,
  added: object = {},
): Created {
  const { type, args } = definition;
  const { cfg_component_type: LayerType = type, cfg_component_args: layerArgs = args } = definition;
  if (!LayerType) throw new Error('A layer needs a class');
  return new LayerType({ ...clone(layerArgs ?? {}), ...added } as never);
}
