import type { EngineController } from '../engine/index.ts';

/** What belongs to a controller is stored under itself, not under what a component observes. */
export function getRawController(controller: EngineController): EngineController {
  return 'raw' in controller ? (controller.raw as EngineController) : controller;
}
