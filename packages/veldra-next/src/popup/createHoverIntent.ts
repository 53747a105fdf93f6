import { Bridge } from './Bridge.ts';

type GetElement = () => Element | null | undefined;

/** How long the pointer rests on the trigger before its popup opens, and may be away from both. */
const delayMs = 120;

/** Tells when a popup should be open that shows while the pointer is on its trigger or on itself. */
export function createHoverIntent({
  getTrigger,
  getPopup,
  onChange,
}: {
  getTrigger: GetElement;
  getPopup: GetElement;
  onChange: (isWanted: boolean) => void;
}) {
  const bridge = new Bridge(getTrigger, getPopup);
  const entered = new Set<'trigger' | 'popup'>();
  let timer: ReturnType<typeof setTimeout> | undefined;
  const settle = () => {
    clearTimeout(timer);
    timer = setTimeout(() => onChange(entered.size > 0 || bridge.isHovering()), delayMs);
  };
  bridge.on('mouse-leave', settle);

  return {
    enter(part: 'trigger' | 'popup') {
      entered.add(part);
      settle();
    },
    leave(part: 'trigger' | 'popup') {
      entered.delete(part);
      settle();
    },
    popupPlaced: () => bridge.append(),
    popupClosed() {
      bridge.remove();
      entered.delete('popup');
    },
    dispose() {
      clearTimeout(timer);
      bridge.remove();
    },
  };
}
