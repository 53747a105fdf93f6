import { type Dispatch, type SetStateAction, useLayoutEffect, useState } from 'react';
import { flushSync } from 'react-dom';
import type { EngineController, OutputManager, Visibles } from '../../engine/index.ts';
import type { ScrollTarget } from '../dom/scrolling.ts';

/** The blocks that the page has, and the room that the others take. */
export class VirtualizeResult {
  readonly virtualizeId: number;
  readonly beforePlaceholderHeight: number;
  readonly afterPlaceholderHeight: number;
  readonly placeholderMarginTop: number;
  readonly placeholderMarginBottom: number;
  readonly mountedBlocks: OutputManager['mountedBlocks'];
  readonly #output: OutputManager;

  constructor(output: OutputManager, virtualizeId: number) {
    this.#output = output;
    this.virtualizeId = virtualizeId;
    this.beforePlaceholderHeight = output.beforePlaceholderHeight;
    this.afterPlaceholderHeight = output.afterPlaceholderHeight;
    this.placeholderMarginTop = output.placeholderMarginTop;
    this.placeholderMarginBottom = output.placeholderMarginBottom;
    this.mountedBlocks = output.mountedBlocks;
  }

  /** One state for each block of the document: only for those who need them all. */
  get visibles(): Visibles {
    return this.#output.visibles;
  }
}

/** Returns null if the whole document belongs in the page, as it does at any other zoom than 1. */
export function useVirtualize(
  controller: EngineController,
  container: { readonly current: HTMLElement | null },
  getScrollContainer: () => ScrollTarget,
  zoom = 1,
): [VirtualizeResult, Dispatch<SetStateAction<number>>] | null {
  const [, setCounter] = useState(0);
  const { virtualizeManager: manager } = controller;
  const isActive = controller.isVirtualizeActive && zoom === 1;

  // biome-ignore lint/correctness/useExhaustiveDependencies: the manager keeps its container.
  useLayoutEffect(() => {
    const { current: editorContainer } = container;
    if (!manager || !editorContainer) return;
    if (!isActive) {
      manager.suspend();
      // Blocks outside the visible part now need their view, too.
      setCounter((count) => count + 1);
      return;
    }
    const target = getScrollContainer();
    manager.configView({
      editorContainer,
      scrollContainer: target instanceof HTMLElement ? target : document.body,
      // A scrolled frame must not be shown before its blocks are there.
      triggerViewUpdate: (id) => flushSync(() => setCounter(id)),
    });
    manager.start();
    const frame = requestAnimationFrame(() => void manager.initView());
    return () => {
      cancelAnimationFrame(frame);
      manager.suspend();
    };
  }, [manager, isActive]);

  if (!manager || !isActive) return null;
  const { outputManager, virtualizeId } = manager;

  return [new VirtualizeResult(outputManager, virtualizeId), setCounter];
}

/** Whether two results put the same blocks of the same document into the page. */
export const isSameWindow = (
  a: VirtualizeResult | null | undefined,
  b: VirtualizeResult | null | undefined,
): boolean =>
  a === b ||
  (a?.virtualizeId === b?.virtualizeId &&
    a?.beforePlaceholderHeight === b?.beforePlaceholderHeight &&
    a?.afterPlaceholderHeight === b?.afterPlaceholderHeight);
