/*
 * Keeps a modal dialog in a portal while its panel slides in and out. `Drawer` decides whether the
 * dialog exists, and `OpenDrawer` runs the slides through one `Dragger`, which writes inline
 * styles on the panel and the backdrop. Escape, a click on the backdrop and a closing drag only
 * call `onClose`; the owner must then set `visible` to false, which starts the slide out, and
 * `onGone` removes the dialog afterwards.
 */
import { type ComponentProps, type ReactNode, useLayoutEffect, useRef, useState } from 'react';
import { createPortal, flushSync } from 'react-dom';
import { styled } from 'styled-components';
import { getDialogProps, useOpenDialog } from '../dialogs/useOpenDialog.ts';
import { mergeRestProps } from '../props/mergeProps.ts';
import { COLORS } from '../theme/colors.ts';
import { overflowEllipsis } from '../typography/overflowEllipsis.ts';
import { Dragger } from './Dragger.ts';

const Root = styled.dialog`
  position: fixed;
  inset: 0;
  width: 100vw;
  max-width: none;
  height: 100vh;
  max-height: none;
  margin: 0;
  padding: 0;
  overflow: hidden;
  border: 0;
  color: ${COLORS.Text_1};
  background: transparent;
  font-size: 14px;
  line-height: 22px;
  outline: none;

  &::backdrop {
    background: transparent;
  }
`;

const Backdrop = styled.div`
  position: absolute;
  inset: 0;
  background: ${COLORS.Mask};
  opacity: 0;
`;

/**
 * Starts below the screen by its own height, until `Dragger` sets an inline transform.
 */
const Panel = styled.div`
  position: absolute;
  right: 0;
  bottom: 0;
  left: 0;
  box-sizing: border-box;
  display: flex;
  flex-direction: column;
  max-width: 640px;
  max-height: 85vh;
  margin: 0 auto;
  padding-bottom: env(safe-area-inset-bottom);
  border-radius: 12px 12px 0 0;
  background: ${COLORS.Background_Float};
  transform: translateY(100%);

  &::before {
    flex: none;
    align-self: center;
    width: 36px;
    height: 4px;
    margin: 8px;
    border-radius: 2px;
    background: ${COLORS.Border};
    content: '';
  }
`;

const Title = styled.div`
  flex: none;
  padding: 4px 16px 12px;
  font-size: 16px;
  font-weight: 500;
  line-height: 24px;
  text-align: center;
  ${overflowEllipsis()}
`;

const Content = styled.div`
  flex: auto;
  min-height: 0;
  padding: 0 16px 16px;
  overflow: auto;
  overscroll-behavior: contain;
`;

export interface DrawerProps extends Omit<ComponentProps<'dialog'>, 'content' | 'title'> {
  visible?: boolean;
  title?: { text?: ReactNode };
  header?: ReactNode;
  content?: ReactNode;
  footer?: ReactNode;
  /** The user has closed the drawer. */
  onClose?: () => void;
  getContainer?: () => HTMLElement | null | undefined;
}

/**
 * A cancelled animation rejects its `finished` promise, so this waits for them to settle instead
 * of failing. With no element or no animation it resolves without a wait.
 */
const slidesEnd = (element: HTMLElement | null) =>
  Promise.allSettled(element?.getAnimations().map(({ finished }) => finished) ?? []);

function OpenDrawer({
  visible,
  title,
  header,
  content,
  footer,
  onClose,
  onGone,
  ...rest
}: Omit<DrawerProps, 'getContainer'> & { onGone: () => void }) {
  const root = useRef<HTMLDialogElement>(null);
  const bg = useRef<HTMLDivElement>(null);
  const panel = useRef<HTMLDivElement>(null);
  // Must come before the effect that slides: a closed dialog isn't laid out, so the panel would
  // measure 0 pixels and have no transition.
  useOpenDialog(root, true);

  // `closeAfterDrag` and the promise after a slide out run later than the render that made them,
  // and find the current properties here.
  const latest = useRef({ visible, onClose, onGone });
  useLayoutEffect(() => {
    latest.current = { visible, onClose, onGone };
  });
  const closeAfterDrag = async () => {
    await slidesEnd(panel.current);
    // `flushSync` renders the owner's update before the next check, so `latest` holds the new
    // `visible`. If the owner sets it later, the panel slides in first.
    flushSync(() => latest.current.onClose?.());
    // An owner that keeps the drawer open gets it back.
    if (latest.current.visible) dragger.slideIn();
  };
  const [dragger] = useState<Dragger>(
    () =>
      new Dragger(
        {
          getRoot: () => root.current,
          getBg: () => bg.current,
          getDrawer: () => panel.current,
          getDraggable: () => panel.current,
        },
        () => void closeAfterDrag(),
      ),
  );
  useLayoutEffect(() => {
    if (visible) {
      dragger.slideIn();
      dragger.enableDrag();
      return () => dragger.disableDrag();
    }
    // Reopening during the slide out sets this, and the old promise then can't remove a drawer
    // that is visible again.
    let isStale = false;
    dragger.slideOut();
    void slidesEnd(panel.current).then(() => isStale || latest.current.onGone());
    return () => {
      isStale = true;
    };
  }, [visible, dragger]);

  return (
    <Root
      ref={root}
      {...mergeRestProps(rest, 'vlx-drawer', undefined, getDialogProps(onClose))}
      aria-label={typeof title?.text === 'string' ? title.text : rest['aria-label']}
    >
      <Backdrop ref={bg} onClick={() => onClose?.()} />
      <Panel ref={panel}>
        {title?.text && <Title>{title.text}</Title>}
        {header}
        <Content>{content}</Content>
        {footer}
      </Panel>
    </Root>
  );
}

/** A panel that rises from the bottom of the screen; a finger can pull it down again. */
export function Drawer({ visible = false, getContainer, ...props }: DrawerProps) {
  const [isPresent, setIsPresent] = useState(visible);
  // A later false doesn't unmount in the same way: the panel has to exist for its way out.
  if (visible && !isPresent) setIsPresent(true);
  if (!isPresent) return null;
  return createPortal(
    <OpenDrawer {...props} visible={visible} onGone={() => setIsPresent(false)} />,
    getContainer?.() ?? document.body,
  );
}
