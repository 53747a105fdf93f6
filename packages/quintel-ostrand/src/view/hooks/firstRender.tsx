import { createContext, type ReactNode, useContext, useEffect, useState } from 'react';
import type { EngineController, Plugin } from '../../engine/index.ts';
import { EventSubject, type Node } from '../../model/index.ts';

export interface FirstRender {
  /** Emits in each frame while nodes wait. */
  readonly animationFrameSubject: EventSubject<null>;
  /** The keys of the nodes that wait. */
  readonly delayRenderSlices: Set<string>;
}

export const FirstRenderContext = createContext<FirstRender | null>(null);

export interface FirstRenderConfig {
  /** Whether a node may come later than what surrounds it. */
  isFirstRenderSlice: (node: Node) => boolean;
  /** How many nodes the first frame shows. */
  firstFrameSize?: number;
}

function findLaterSlices(
  controller: EngineController,
  { isFirstRenderSlice, firstFrameSize = 1000 }: FirstRenderConfig,
): Set<string> {
  const later = new Set<string>();
  let remaining = firstFrameSize;
  controller.view.forEachDescendant((node) => {
    if (remaining <= 0 && isFirstRenderSlice(node)) later.add(node.key);
    remaining -= 1;
  });
  return later;
}

interface ManagerProps extends FirstRenderConfig {
  controller: EngineController;
  children: ReactNode;
}

/** Shows the beginning of a large document first, and the rest a frame later. */
export function FirstRenderManager({ controller, children, ...config }: ManagerProps) {
  const [firstRender] = useState<FirstRender>(() => ({
    animationFrameSubject: new EventSubject<null>(),
    delayRenderSlices: findLaterSlices(controller, config),
  }));
  useEffect(() => {
    const { animationFrameSubject, delayRenderSlices: slices } = firstRender;
    let frame = 0;
    const schedule = () => {
      if (slices.size > 0) frame = requestAnimationFrame(emit);
    };
    const emit = () => {
      const { size } = slices;
      animationFrameSubject.next(null);
      // The rest has left the document or is folded away. Should it come, it needn't wait.
      if (slices.size === size) slices.clear();
      schedule();
    };
    schedule();
    return () => cancelAnimationFrame(frame);
  }, [firstRender]);
  return <FirstRenderContext value={firstRender}>{children}</FirstRenderContext>;
}

/** Whether the node may mount now. Once it may, it stays so. */
export function useShouldMount({ key }: Node): boolean {
  const firstRender = useContext(FirstRenderContext);
  const [shouldMount, setShouldMount] = useState(() => !firstRender?.delayRenderSlices.has(key));
  useEffect(() => {
    if (shouldMount || !firstRender) return;
    const { animationFrameSubject, delayRenderSlices } = firstRender;
    const mount = () => {
      delayRenderSlices.delete(key);
      setShouldMount(true);
    };
    if (!delayRenderSlices.has(key)) {
      mount();
      return;
    }
    const subscription = animationFrameSubject.subscribe(mount);
    return () => subscription.unsubscribe();
  }, [firstRender, key, shouldMount]);
  return shouldMount;
}

function FirstRenderSlice({ node, children }: { node: Node; children: ReactNode }) {
  return useShouldMount(node) ? children : null;
}

/** For editors that have the whole of a large document in the page. */
export function createPerfFirstRenderPlugin({
  isFirstRenderSlice,
  firstFrameSize = 1000,
}: FirstRenderConfig): Plugin {
  return {
    key: 'ostrand:perf-first-render',
    models: [],
    renderEditable(_, controller, next) {
      if (controller.virtualizeManager) return next();
      const config = { controller, isFirstRenderSlice, firstFrameSize };
      return <FirstRenderManager {...config}>{next()}</FirstRenderManager>;
    },
    renderNode({ node }, controller, next) {
      if (controller.virtualizeManager || !isFirstRenderSlice(node)) return next();
      return <FirstRenderSlice node={node}>{next()}</FirstRenderSlice>;
    },
  };
}
