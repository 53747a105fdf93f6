import type { ComposeEventReactiveModel } from 'corvane-core-sdk';
import { getReactiveValueUntil } from 'corvane-utils';
import { hasTypedAhead, startTypeAhead } from '#web/utils/index.ts';

const arrivingTitles = new WeakSet<ComposeEventReactiveModel>();

/** Keeps what is typed for an event that opens, whose title takes the focus once it has loaded. */
export function startEventTypeAhead(model: ComposeEventReactiveModel): void {
  const { isDefaultContentReady, error } = model.value;
  if (isDefaultContentReady || error) return;
  const toTitle = (text: string) => text.replaceAll(/[\n\t]/g, ' ');
  startTypeAhead(model, {
    async keepText(text) {
      arrivingTitles.add(model);
      if (!model.isInitialized) void model.init();
      await getReactiveValueUntil(model, (value) => value.isDefaultContentReady);
      model.setSubject(model.value.eventData.subject + toTitle(text));
      arrivingTitles.delete(model);
    },
    onType: (text) => void model.backUpEarlyTitle(toTitle(text)),
  });
}

/** Whether the user has typed a title that the event doesn't have yet. */
export const hasTypedTitle = (model: ComposeEventReactiveModel) =>
  hasTypedAhead(model) || arrivingTitles.has(model);
