import type { Action, ActionTest } from '../../engine/index.ts';

/** The creator and the test of one type of action. */
export function createActionHandlers<Payload extends object = object>(
  type: string,
): {
  createAction: (payload?: Payload) => Action<Payload>;
  isAction: ActionTest;
} {
  return {
    createAction: (payload = {} as Payload) => ({ type, payload }),
    isAction: (action) => action?.type === type,
  };
}

export const selectAll = createActionHandlers('core:selectAll');
