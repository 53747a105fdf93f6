/*
 * Decides from the presses on an editor's content when the mobile menu opens and closes. The
 * listeners share `press`: a touch fills it, and a move, a click or a long release clears it, so
 * one press opens the menu at most once. Each press also records whether a mouse or something else
 * made it.
 */
import { useEffect } from 'react';
import type { EngineController } from '../../engine/index.ts';
import { TAP_HOLD_DELAY } from '../selection/SelectionCalculator.ts';
import { showMobileMenu, updateMobileState } from './mobileState.ts';

/** Opens the menu after a long press, and after a tap on the caret. */
export function useTouchSelection(controller: EngineController, content: Element | null): void {
  useEffect(() => {
    if (!content) return;
    const listening = new AbortController();
    const options = { signal: listening.signal, capture: true };
    let press: { startTime: number; place: string; wasOpen: boolean } | undefined;

    const handlePress = (event: Event) => {
      const { pointerType, timeStamp: startTime } = event as PointerEvent;
      const { value } = controller;
      // Has to be read before the update below, which closes the menu.
      const wasOpen = controller.getState().mobile?.contextMenuVisible ?? false;
      const isTouched = pointerType !== 'mouse';
      updateMobileState(controller, { isTouched, contextMenuVisible: false });
      const place = value.isFocused ? value.selection.viewKey : '';
      press = isTouched ? { startTime, place, wasOpen } : undefined;
    };
    const handleRelease = ({ timeStamp }: Event) => {
      // A short release keeps `press`, because the click that follows a tap still needs it.
      if (!press || timeStamp - press.startTime < TAP_HOLD_DELAY) return;
      press = undefined;
      showMobileMenu(controller);
    };
    const handleClick = () => {
      const { selection } = controller.value;
      // The selection must be the same as before the tap. A tap that moved the caret opens
      // nothing, nor does one that has just closed the menu.
      if (press && !press.wasOpen && press.place === selection.viewKey) showMobileMenu(controller);
      press = undefined;
    };
    // Moving the finger scrolls.
    const forget = () => {
      press = undefined;
    };
    content.addEventListener('pointerdown', handlePress, options);
    content.addEventListener('touchend', handleRelease, options);
    content.addEventListener('touchmove', forget, { ...options, passive: true });
    content.addEventListener('click', handleClick, options);
    // One abort removes all four listeners.
    return () => listening.abort();
  }, [controller, content]);
}
