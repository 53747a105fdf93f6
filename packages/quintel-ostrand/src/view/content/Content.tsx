/*
 * Renders the region of the editor and connects the DOM with the controller. Content supplies the
 * contexts and providers around OstrandContent, which draws the document, the placeholder, the
 * selection and a hidden text area. Events of the outer div go to one ContentEvents object, which
 * shares the refs, the input detector and the selection calculator. In the other direction,
 * effects carry focus and caret from the controller's value to the page.
 */
import {
  type CSSProperties,
  type MouseEvent,
  type Ref,
  useEffect,
  useId,
  useImperativeHandle,
  useLayoutEffect,
  useRef,
  useState,
} from 'react';
import { useControllerContext, useValuePart } from '../controllerContext.ts';
import { ROOT_TO_CONTROLLER } from '../dom/keyRegistry.ts';
import { Selector } from '../dom/Selector.ts';
import { type ScrollTarget, scrollToSelection } from '../dom/scrolling.ts';
import { ObserverProvider } from '../hooks/ObserverProvider.tsx';
import { PlaceholderProvider } from '../hooks/PlaceholderProvider.tsx';
import { useClickToScroll } from '../hooks/useClickToScroll.ts';
import { HiddenTextarea } from '../input/HiddenTextarea.tsx';
import { InputDetector } from '../input/InputDetector.ts';
import { useSelectionCalculator } from '../selection/SelectionCalculator.ts';
import { SelectionPainter } from '../selection/SelectionPainter.tsx';
import { ContentEvents } from './ContentEvents.ts';
import { CurrentContent } from './EditableContent.tsx';
import { Placeholder } from './Placeholder.tsx';
import { ScrollableContainerContext, ScrollableContentContext } from './scrollContexts.ts';
import { useWindowEvent } from './useWindowEvent.ts';
import { useZoom } from './useZoom.ts';

/**
 * pre-wrap shows blanks and line breaks of the text as they are. The browser's own selection is
 * switched off, as SelectionPainter is rendered for that.
 */
export const editorStyle: CSSProperties = {
  position: 'relative',
  whiteSpace: 'pre-wrap',
  wordWrap: 'break-word',
  cursor: 'text',
  outline: 'none',
  userSelect: 'none',
  WebkitUserSelect: 'none',
  WebkitTapHighlightColor: 'transparent',
};

// The blocks' outer margins stay inside.
const contentStyle: CSSProperties = { position: 'relative', display: 'flow-root' };

export interface ContentProps {
  /** Shown while the document is empty. */
  placeholder?: string;
  /**
   * Spread after editorStyle, so a property given here wins over the default.
   */
  style?: CSSProperties;
  /** What scrolls the editor; the window, unless the host says so. */
  getScrollableContainer?: () => ScrollTarget;
  /**
   * If left out, this is the div around the document's blocks, or the body while that div isn't
   * mounted.
   */
  getScrollableContent?: () => Element;
  /** What screen readers call the text field. */
  'aria-label'?: string;
  'aria-labelledby'?: string;
  /**
   * Receives the inner div with the blocks and not the outer one, which has the event handlers.
   */
  ref?: Ref<HTMLDivElement>;
}

/**
 * Defined once outside the component, so the default is the same function at each render.
 */
const getWindow = () => window;

/** The region in which the document is shown and edited. */
export function Content(props: ContentProps) {
  const { getScrollableContainer = getWindow, ref } = props;
  const content = useRef<HTMLDivElement>(null);
  // The handle is set when React has attached the div, so the cast hides a null that a mounted
  // component doesn't have.
  useImperativeHandle(ref, () => content.current as HTMLDivElement);
  // Content calls this while rendering. At the first render the ref is still empty, so the context
  // starts with the body.
  const getScrollableContent =
    props.getScrollableContent ?? (() => content.current ?? document.body);
  return (
    <ScrollableContainerContext value={getScrollableContainer()}>
      <ScrollableContentContext value={getScrollableContent()}>
        <ObserverProvider>
          <PlaceholderProvider {...(props.placeholder && { placeholder: props.placeholder })}>
            <OstrandContent
              {...props}
              content={content}
              getScrollableContainer={getScrollableContainer}
            />
          </PlaceholderProvider>
        </ObserverProvider>
      </ScrollableContentContext>
    </ScrollableContainerContext>
  );
}

interface InnerProps extends ContentProps {
  content: { readonly current: HTMLDivElement | null };
  getScrollableContainer: () => ScrollTarget;
}

function OstrandContent({
  placeholder = '',
  style,
  content,
  getScrollableContainer,
  'aria-label': label,
  'aria-labelledby': labelledBy,
}: InnerProps) {
  const { controller, subject, readOnly } = useControllerContext();
  const container = useRef<HTMLDivElement>(null);
  const textarea = useRef<HTMLTextAreaElement>(null);
  const textareaId = useId();
  // Points to the empty box near the end of the markup. With visibility 'hidden' instead of
  // display 'none' it still has a layout size, its style width being 100.
  const zoomer = useRef<HTMLDivElement>(null);
  const zoom = useZoom(zoomer);
  // The objects made below live longer than one render. They read the function through this ref,
  // or they would go on calling the one from the first render.
  const getContainer = useRef(getScrollableContainer);
  const selectionCalculator = useSelectionCalculator(controller, textarea, getContainer);
  // React runs this initializer on mounting and then keeps the pair, so the detector and the
  // handlers hold on to their state between renders. With useMemo, React would be free to drop
  // them and make new ones.
  const [{ events, inputDetector }] = useState(() => {
    const inputDetector = new InputDetector(controller, textarea);
    const getScrollContainer = () => getContainer.current();
    const parts = { controller, textarea, container, getScrollContainer };
    return {
      inputDetector,
      events: new ContentEvents({ ...parts, inputDetector, selectionCalculator }),
    };
  });
  // No list of dependencies: the ref is brought up to date after every render, and before the
  // ordinary effects run.
  useLayoutEffect(() => {
    getContainer.current = getScrollableContainer;
  });
  // What listen() returns is handed to React as the cleanup, so the arrow must keep returning it.
  useEffect(() => inputDetector.listen(), [inputDetector]);
  useWindowEvent('resize', events.onWindowResize);

  // Registers both divs, so that a lookup by either one finds the controller. The elements are
  // kept in `roots` because the refs are already empty when the cleanup runs on unmounting. As a
  // layout effect it comes before the effects that move the focus.
  useLayoutEffect(() => {
    const roots = [container.current, content.current].filter((root) => root !== null);
    for (const root of roots) ROOT_TO_CONTROLLER.set(root, controller);
    return () => {
      for (const root of roots) ROOT_TO_CONTROLLER.delete(root);
    };
  }, [controller, content]);

  const isFocused = useValuePart((value) => value.isFocused);
  // Also after a command of the host's.
  useEffect(() => {
    if (isFocused) events.focusTextarea();
    // In another window, the focus waits here for the user to come back.
    else if (document.hasFocus()) textarea.current?.blur();
  }, [events, isFocused]);

  // Here, too, the returned value serves as the cleanup, and a new subject starts the following
  // afresh.
  useEffect(() => events.followCaret(subject), [events, subject]);

  const scrollOnceKeyboardIsOpen = useClickToScroll();
  // The usual handling comes first, for every click. Only a touch in an editor that can be edited
  // goes on to scroll, since that is what may open a keyboard on the screen.
  const handleClick = (event: MouseEvent) => {
    events.onClick(event);
    const { nativeEvent } = event;
    // Where a browser sends a click as a plain MouseEvent, there is no pointerType and the click
    // counts as no touch.
    const isTouch = nativeEvent instanceof PointerEvent && nativeEvent.pointerType === 'touch';
    if (!isTouch || readOnly) return;
    scrollOnceKeyboardIsOpen(() => {
      // Read when the callback runs and not at the click: by then the selection may have moved, or
      // the focus may be gone, in which case nothing scrolls.
      const { value } = controller;
      const scroller = getContainer.current();
      if (value.isFocused)
        scrollToSelection(value.selection, content.current, scroller, controller);
    });
  };

  // React passes events up its own tree, so keys, focus and clipboard events of HiddenTextarea
  // reach the handlers of this div although the text area lies elsewhere in the page. A moving
  // finger ends a touch just as a lifted one does, hence onTouchEnd for three events. Mouse moves
  // and drops get a handler only if a hook exists at the time of rendering.
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: the text area inside is the text field.
    <div
      ref={container}
      {...{ [Selector.content]: 'true' }}
      // It lies elsewhere in the page.
      aria-owns={textareaId}
      // biome-ignore lint/a11y/noNoninteractiveTabindex: passes the focus on to the text area.
      tabIndex={0}
      style={{ ...editorStyle, ...style }}
      onClick={handleClick}
      onMouseDown={events.onMouseDown}
      onTouchStart={events.onTouchStart}
      onTouchMove={events.onTouchEnd}
      onTouchEnd={events.onTouchEnd}
      onTouchCancel={events.onTouchEnd}
      onMouseMove={controller.hasHook('onMouseMove') ? events.onMouseMove : undefined}
      onDrop={controller.hasHook('onDrop') ? events.onDrop : undefined}
      onKeyDown={events.onKeyDown}
      onKeyUp={events.onKeyUp}
      onContextMenu={events.onContextMenu}
      onFocus={events.onFocus}
      onBlur={events.onBlur}
      onCopy={events.onCopy}
      onCut={events.onCut}
      onPaste={events.onPaste}
    >
      <div ref={content} style={contentStyle}>
        <CurrentContent
          zoom={zoom}
          contentRef={content}
          getScrollableContainer={getScrollableContainer}
        />
        <Placeholder text={placeholder} />
        <SelectionPainter
          content={content}
          getScrollContainer={getScrollableContainer}
          zoom={zoom}
        />
      </div>
      <div
        ref={zoomer}
        {...{ [Selector.hidden]: 'true', [Selector.zoomer]: 'true' }}
        style={{ position: 'absolute', width: 100, visibility: 'hidden' }}
      />
      <HiddenTextarea
        ref={textarea}
        id={textareaId}
        root={content}
        readOnly={readOnly}
        placeholder={placeholder}
        aria-label={label}
        aria-labelledby={labelledBy}
      />
    </div>
  );
}
// Keeps the name readable in React's tools when a minifier shortens that of the function.
OstrandContent.displayName = 'OstrandContent';
