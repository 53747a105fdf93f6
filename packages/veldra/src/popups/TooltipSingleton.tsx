/*
 * Keeps one tooltip for the whole page, in a React root of its own. `callSingleton` creates that
 * root at the first call and queues calls until React hands the layer's methods to `attach`.
 * Triggers then enter, update and leave under an id, and the layer heeds updates and leaves only
 * from the id that entered last.
 */
import {
  type CSSProperties,
  createRef,
  type ReactNode,
  type Ref,
  useEffect,
  useImperativeHandle,
  useRef,
  useState,
} from 'react';
import { createRoot } from 'react-dom/client';
import { styled } from 'styled-components';
import { theme } from '../theme/theme.ts';
import { Dropdown } from './Dropdown.tsx';
import type { Placement } from './placements.ts';

/** In milliseconds. A pointer that sweeps across triggers opens no tooltip. */
export const DELAY_TO_SHOW = 300;

export interface SharedTooltipProps {
  title?: ReactNode;
  placement?: Placement;
  zIndex?: number;
  /**
   * Hides the tooltip even while the pointer is on its trigger.
   */
  disabled?: boolean;
  overlayClassName?: string;
  overlayStyle?: CSSProperties;
  getContainer?: () => HTMLElement;
  /**
   * Where the tooltip stands. `Tooltip` sends it on entering but not with updates, and the merge
   * then keeps the last one.
   */
  triggerNode?: Element;
}

interface TooltipSingletonHandle {
  handleEnter(id: string, props: SharedTooltipProps): void;
  handleLeave(id: string): void;
  handleUpdate(id: string, props: SharedTooltipProps): void;
}

/** The tooltip can't take the pointer from its trigger. */
export const tooltipOverlayStyle: CSSProperties = { pointerEvents: 'none', lineHeight: 'normal' };

export const TooltipContent = styled.div`
  box-sizing: border-box;
  max-width: 320px;
  padding: 6px 10px;
  border-radius: 6px;
  overflow-wrap: anywhere;
  color: #fff;
  background: ${theme.tooltipBackground};
  box-shadow: 0 4px 16px rgba(0, 0, 0, 0.16);
  font-size: 12px;
  line-height: 18px;
`;

/** The page's one tooltip. It belongs to the trigger that the pointer entered last. */
export function TooltipSingleton({ ref }: { ref?: Ref<TooltipSingletonHandle> }) {
  // A ref, so that the handlers, which are created once, read the current owner.
  const owner = useRef('');
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);
  const [state, setState] = useState<SharedTooltipProps & { visible: boolean }>({
    visible: false,
    title: '',
  });
  // A timer left running would set state after the layer is gone.
  useEffect(() => () => clearTimeout(timer.current), []);

  useImperativeHandle(
    ref,
    () => ({
      handleEnter(id, props) {
        // Ownership changes at once, before the delay. If B is entered before A reports its leave,
        // that late leave no longer matches and can't cancel B.
        owner.current = id;
        clearTimeout(timer.current);
        timer.current = setTimeout(() => {
          if (owner.current === id) setState((last) => ({ ...last, ...props, visible: true }));
        }, DELAY_TO_SHOW);
      },
      handleLeave(id) {
        if (id !== owner.current) return;
        // Leaving after 200 ms stops the timer, so the tooltip never opens.
        clearTimeout(timer.current);
        // Only `visible` changes, so the content stays in place while the overlay closes. The
        // owner stays too, and its updates still arrive.
        setState((last) => ({ ...last, visible: false }));
      },
      handleUpdate(id, props) {
        // Leaves `visible` alone, so an update can't open the tooltip by itself.
        if (id === owner.current) setState((last) => ({ ...last, ...props }));
      },
    }),
    [],
  );

  // The default `zIndex` of 1100 puts the tooltip above other overlays, which `Trigger` places at
  // 1050.
  return (
    <Dropdown
      trigger="hover"
      visible={state.visible && !state.disabled}
      getContainer={state.getContainer}
      zIndex={state.zIndex ?? 1100}
      placement={state.placement ?? 'top'}
      triggerNode={state.triggerNode}
      role="tooltip"
      overlayStyle={tooltipOverlayStyle}
      overlay={
        <TooltipContent className={state.overlayClassName} style={state.overlayStyle}>
          {state.title}
        </TooltipContent>
      }
    />
  );
}

export const tooltipRef = createRef<TooltipSingletonHandle>();
/**
 * Turns true before the layer has rendered, so that further calls in between only join the queue.
 */
let isCreated = false;

/** What happens before the layer is rendered, which takes a moment. */
const waiting: ((singleton: TooltipSingletonHandle) => void)[] = [];

function attach(singleton: TooltipSingletonHandle | null): void {
  tooltipRef.current = singleton;
  // `splice(0)` empties the queue before the calls run, in their order, so attaching again repeats
  // none of them. On unmounting, React passes null and the queue stays.
  if (singleton) for (const call of waiting.splice(0)) call(singleton);
}

/** Calls the page's tooltip, which it creates first if the page has none. */
export function callSingleton(call: (singleton: TooltipSingletonHandle) => void): void {
  if (tooltipRef.current) {
    call(tooltipRef.current);
    return;
  }
  // Queued before the check below, as the call must wait whether or not the root exists yet.
  waiting.push(call);
  if (isCreated) return;
  isCreated = true;
  const container = document.createElement('div');
  container.style.cssText = 'position: absolute; left: 0; top: 0; width: 100%; line-height: 0;';
  document.body.append(container);
  createRoot(container).render(<TooltipSingleton ref={attach} />);
}

/**
 * Can be true while `tooltipRef` is still empty.
 */
export const hasSingleton = (): boolean => isCreated;
