import type { ComposeEventReactiveModel } from 'corvane-core-sdk';
import { getReactiveValueUntil } from 'corvane-utils';
import { startTypeAhead } from '#web/utils/index.ts';

/** Keeps what is typed for an event that opens, whose title takes the focus once it has loaded. */
export function startEventTypeAhead(model: ComposeEventReactiveModel): void {
  if (model.isInitialized) return;
  startTypeAhead(model, async (text) => {
    await getReactiveValueUntil(model, (value) => value.isDefaultContentReady);
    model.setSubject(model.value.eventData.subject + text.replaceAll(/[\n\t]/g, ' '));
  });
}
