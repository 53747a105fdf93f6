import {
  cloneElement,
  type HTMLAttributes,
  type ReactElement,
  type Ref,
  type SyntheticEvent,
  useImperativeHandle,
  useLayoutEffect,
  useRef,
  useState,
} from 'react';

type AnchorProps = HTMLAttributes<HTMLElement>;
type AnchorEvent = SyntheticEvent<HTMLElement>;

/** The events that the library itself listens to. */
const eventNames = {
  click: ['onClick'],
  hover: ['onPointerEnter', 'onMouseEnter', 'onPointerLeave', 'onMouseLeave', 'onFocus', 'onBlur'],
} as const;

/**
 * Renders a control alone, and its menu, popover or tooltip only once the user first opens it. The
 * control library's popups take time to mount even while they are closed, and have React render
 * again before the first paint.
 *
 * `renderPopup` puts the popup around the anchor that it is given. Only the user can open it.
 */
export function LazyPopup({
  opensOn,
  children,
  renderPopup,
}: {
  /** With "hover", also when the control gets the focus. */
  opensOn: keyof typeof eventNames;
  /** An element, or a component that passes an element's properties on to one. */
  children: ReactElement;
  renderPopup: (anchor: ReactElement) => ReactElement;
}) {
  const control = children as ReactElement<AnchorProps>;
  const [element, setElement] = useState<HTMLElement>();
  /** What the library adds to its anchor while the popup is open. */
  const [look, setLook] = useState<AnchorProps>();
  const anchorProps = useRef<AnchorProps>(undefined);
  const missedEvents = useRef<(() => void)[]>([]);

  const handlers = Object.fromEntries(
    eventNames[opensOn].map((name) => {
      const handle = (props: AnchorProps | undefined, event: AnchorEvent) =>
        (props?.[name] as ((event: AnchorEvent) => void) | undefined)?.(event);
      function handleEvent(event: AnchorEvent) {
        setElement(event.currentTarget);
        if (anchorProps.current) handle(anchorProps.current, event);
        else missedEvents.current.push(() => handle(anchorProps.current, event));
        handle(control.props, event);
      }
      return [name, handleEvent];
    }),
  );
  const { className, 'aria-describedby': describedBy } = control.props;
  return (
    <>
      {cloneElement(control, { ...handlers, ...look })}
      {element &&
        renderPopup(
          <Anchor
            element={element}
            className={className}
            aria-describedby={describedBy}
            onLook={setLook}
            onRender={(props) => {
              anchorProps.current = props;
              // The library renders at once when it opens, which React refuses inside an effect.
              queueMicrotask(() => {
                for (const handleMissed of missedEvents.current.splice(0)) handleMissed();
              });
            }}
          />,
        )}
    </>
  );
}

/** Stands for the control where the library expects its anchor. */
function Anchor({
  ref,
  element,
  onLook,
  onRender,
  ...props
}: AnchorProps & {
  ref?: Ref<HTMLElement>;
  element: HTMLElement;
  onLook: (look: AnchorProps) => void;
  onRender: (props: AnchorProps) => void;
}) {
  const { className, 'aria-describedby': describedBy } = props;
  useImperativeHandle(ref, () => element, [element]);
  useLayoutEffect(() => onRender(props));
  useLayoutEffect(() => {
    onLook({ className, 'aria-describedby': describedBy });
  }, [onLook, className, describedBy]);
  return null;
}
