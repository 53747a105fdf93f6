/*
 * Shows a phone-style confirmation, either as a component or through a show and hide pair for code
 * outside the tree. The component mounts nothing until it is first visible; then it acquires a
 * host element for its container and renders into it through a portal, and keeps that host until
 * it unmounts. The dialog itself exists just while visible is true. A tap runs the button's own
 * handler, then the choice callback, and then bubbles to the footer, which asks the owner to
 * close.
 */
import {
  type CSSProperties,
  type MouseEvent,
  type ReactNode,
  useId,
  useLayoutEffect,
  useRef,
  useState,
} from 'react';
import { createPortal, flushSync } from 'react-dom';
import { createRoot, type Root } from 'react-dom/client';
import { styled } from 'styled-components';
import { mergeClassName } from '../props/mergeProps.ts';
import { COLORS } from '../theme/colors.ts';
import { overflowEllipsis } from '../typography/overflowEllipsis.ts';
import { acquireConfirmHost, releaseConfirmHost } from './confirmHost.ts';
import { getDialogProps, useOpenDialog } from './useOpenDialog.ts';

export interface ConfirmButton {
  /**
   * Also the React key of the button, so it must be unique within one dialog.
   */
  id: string;
  text: ReactNode;
  isBold?: boolean;
  /** The first button of a column and the last one of a row, unless given. */
  isPrimary?: boolean;
  isDanger?: boolean;
  onTap?: (event: MouseEvent) => void;
}

export interface ConfirmActions {
  buttons?: readonly ConfirmButton[];
  /** "auto" is a column for more than two buttons. */
  align?: 'vertical' | 'horizontal' | 'auto';
}

interface ContentProps {
  title?: ReactNode;
  description?: ReactNode;
  actions?: ConfirmActions;
  onClose?: () => void;
  /** Gets the id of the tapped button. */
  onChoose?: (id: string) => void;
}

export interface ConfirmProps extends ContentProps {
  className?: string;
  style?: CSSProperties;
  getContainer?: () => HTMLElement;
  visible?: boolean;
}

const defaultButtons: readonly ConfirmButton[] = [
  { id: 'cancel', text: '取消' },
  { id: 'ok', text: '确定' },
];

/** Stylesheets and tests find the parts by these. */
const roles = {
  wrapper: 'confirm-wrapper',
  header: 'header',
  title: 'title',
  description: 'desc',
  footer: 'footer',
};

/**
 * The role selectors repeat the strings in roles, so a change to one needs the same change in the
 * other.
 */
const Wrapper = styled.dialog`
  width: 300px;
  max-width: calc(100vw - 32px);
  padding: 0;
  overflow: hidden;
  border: 0;
  border-radius: 12px;
  color: ${COLORS.Text_1};
  background: ${COLORS.Background_Float};
  font-size: 16px;
  line-height: 24px;
  outline: none;

  &::backdrop {
    background: ${COLORS.Mask};
  }

  [role='header'] {
    padding: 20px 24px;
    text-align: center;
  }

  [role='title'] {
    font-weight: 500;
    ${overflowEllipsis(2)}
  }

  [role='desc'] {
    max-height: 50vh;
    margin-top: 4px;
    overflow: auto;
    color: ${COLORS.Text_2};
    font-size: 14px;
    line-height: 22px;
  }
`;

const Footer = styled.div`
  display: flex;
  border-top: 1px solid ${COLORS.Line};

  &[data-vertical] {
    flex-direction: column;
  }
`;

/**
 * Each button draws the line towards the one before it, to its left in a row and above it in a
 * column. The first needs none, as the footer has its own top line.
 */
const TapButton = styled.button`
  flex: 1;
  min-width: 0;
  min-height: 48px;
  padding: 8px;
  border: solid ${COLORS.Line};
  border-width: 0 0 0 1px;
  color: ${COLORS.Text_1};
  background: transparent;
  font: inherit;
  ${overflowEllipsis()}

  [data-vertical] > & {
    flex: none;
    border-width: 1px 0 0;
  }

  &:first-child {
    border: 0;
  }

  &[data-bold] {
    font-weight: 500;
  }

  &[data-primary] {
    color: ${COLORS.Primary};
  }

  &[data-danger] {
    color: ${COLORS.Danger};
  }

  &:active {
    background: ${COLORS.Fill_Press};
  }

  &:focus-visible {
    outline: 2px solid ${COLORS.Primary};
    outline-offset: -4px;
  }
`;

function ConfirmContent({ title, description, actions = {}, onClose, onChoose }: ContentProps) {
  const dialog = useRef<HTMLDialogElement>(null);
  const titleId = useId();
  const descriptionId = useId();
  useOpenDialog(dialog, true);
  const { buttons = defaultButtons, align = 'auto' } = actions;
  // The two default buttons stand in a row, which makes "ok" at index 1 the primary one. Three
  // buttons under "auto" form a column, where index 0 is primary.
  const isVertical = align === 'auto' ? buttons.length > 2 : align === 'vertical';
  // The position decides just for buttons that leave isPrimary out. Marking another button does
  // not unmark this one: it needs isPrimary set to false.
  const primaryIndex = isVertical ? 0 : buttons.length - 1;
  return (
    <Wrapper
      ref={dialog}
      aria-labelledby={title ? titleId : undefined}
      aria-describedby={description ? descriptionId : undefined}
      {...getDialogProps(onClose)}
    >
      <div role={roles.wrapper}>
        <div role={roles.header}>
          {title && (
            <div role={roles.title} id={titleId}>
              {title}
            </div>
          )}
          {description && (
            <div role={roles.description} id={descriptionId}>
              {description}
            </div>
          )}
        </div>
        <Footer
          role={roles.footer}
          data-vertical={isVertical || undefined}
          onClick={() => onClose?.()}
        >
          {buttons.map(({ id, text, isBold, isPrimary, isDanger, onTap }, index) => (
            <TapButton
              key={id}
              type="button"
              data-bold={isBold || undefined}
              data-primary={(isPrimary ?? index === primaryIndex) || undefined}
              data-danger={isDanger || undefined}
              // The footer closes the dialog afterwards.
              onClick={(event) => {
                // If this handler stops the propagation of the event, the footer does not hear the
                // click and the dialog stays open, though onChoose is still called.
                onTap?.(event);
                onChoose?.(id);
              }}
            >
              {text}
            </TapButton>
          ))}
        </Footer>
      </div>
    </Wrapper>
  );
}

const getBody = () => document.body;

function MountedConfirm({
  className = '',
  style,
  getContainer = getBody,
  visible,
  ...content
}: ConfirmProps) {
  // Unset during the first render, which therefore shows nothing. The layout effect sets it, and
  // React renders again before the browser paints.
  const [host, setHost] = useState<HTMLElement>();
  // biome-ignore lint/correctness/useExhaustiveDependencies: the container counts when it mounts.
  useLayoutEffect(() => {
    // Kept in a variable so that the release names the same container as the acquire, even if
    // getContainer would return another one by then.
    const container = getContainer();
    setHost(acquireConfirmHost(container));
    return () => releaseConfirmHost(container);
  }, []);
  if (!host) return null;
  return createPortal(
    <div className={mergeClassName(className, 'vlx-mobile-confirm')} style={style}>
      {visible && <ConfirmContent {...content} />}
    </div>,
    host,
  );
}

/** A confirmation on a phone. */
export function Confirm(props: ConfirmProps) {
  const { visible = false } = props;
  const [hasBeenVisible, setHasBeenVisible] = useState(visible);
  // Setting state while rendering makes React start over at once, without showing the intermediate
  // result. The flag is not reset, so hiding removes the dialog but keeps the host for the next
  // time.
  if (visible && !hasBeenVisible) setHasBeenVisible(true);
  return hasBeenVisible && <MountedConfirm {...props} />;
}

/** Shows a `Confirm` from code outside the component tree. */
export function confirm() {
  // One container and one root serve all calls of show on this pair, while each call of confirm
  // makes a pair of its own.
  const container = document.createElement('div');
  let root: Root | undefined;
  const hide = () => {
    // Covers a second hide, and a hide before the first show, when there is no root yet.
    if (!container.isConnected) return;
    // The dialog returns the focus while it is still on the page.
    flushSync(() => root?.render(null));
    container.remove();
  };
  const show = (props: ConfirmProps) => {
    // Appending and rendering again while the dialog is open updates it in place. After a hide,
    // the same container returns to the page and the tree is built anew.
    document.body.append(container);
    root ??= createRoot(container);
    // These props stand after the caller's and win over them: the dialog has to be visible, live
    // in this container and close through hide.
    root.render(<Confirm {...props} visible getContainer={() => container} onClose={hide} />);
    return hide;
  };
  return { show, hide };
}
