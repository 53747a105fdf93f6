import type { Core } from '../../core/Core.ts';
import { watchPageVisiblityChange } from './pageVisibility.ts';
import { ViewDurationManager } from './ViewDurationManager.ts';

/** Logs how long users see the elements that carry `data-auto-duration`. */
export function ORVIKPluginViewDuration(tracker: Core): void {
  const manager = new ViewDurationManager(({ logKey, data, duration }) =>
    tracker.log('viewduration', { ...data, p1: logKey, p2: duration }),
  );
  if (!document.hidden) manager.startObserving(document);
  watchPageVisiblityChange((isVisible) => {
    if (isVisible) manager.startObserving(document);
    else manager.stopObserving();
  });
  // Ahead of the tracker, which then sends its last batch.
  addEventListener('pagehide', () => manager.stopObserving(), true);
}
