import { Popover, type PopoverProps } from 'antd';
import { css } from 'styled-components';
import { useKeyboardEntry } from './useKeyboardEntry.ts';

const OverlayClassName = 'without-arrow-popover-overlay';

/** Part of the page's global style: popovers without arrow and inner space. */
export const GlobalWithoutArrowPopoverCss = css`
  .${OverlayClassName} {
    .ant-popover-arrow {
      display: none;
    }

    .ant-popover-container {
      padding: 0;
    }
  }
`;

/** A popover without an arrow, flush against its anchor. With a label, it is a dialog for screen readers. */
export function WithoutArrowPopover({
  label,
  overlayClassName,
  classNames,
  align,
  content,
  onOpenChange,
  afterOpenChange,
  ...others
}: PopoverProps & { label?: string }) {
  const { panel, noteFocus, followOpen } = useKeyboardEntry(others.open);
  const opensOnClick = [others.trigger].flat().includes('click');
  return (
    <Popover
      {...others}
      content={
        content && (
          <div
            ref={panel}
            {...(label && { role: 'dialog', 'aria-label': label })}
            tabIndex={-1}
            style={{ maxHeight: 'calc(100vh - 16px)', overflowY: 'auto', outline: 'none' }}
          >
            {typeof content === 'function' ? content() : content}
          </div>
        )
      }
      onOpenChange={(isOpen, ...details) => {
        if (isOpen && opensOnClick) noteFocus();
        onOpenChange?.(isOpen, ...details);
      }}
      afterOpenChange={(isOpen) => {
        if (opensOnClick) followOpen(isOpen);
        afterOpenChange?.(isOpen);
      }}
      arrow={false}
      // Where a low window has no room below or above the anchor, the panel covers it.
      align={{
        offset: [0, 0],
        overflow: { adjustX: true, adjustY: true, shiftY: true },
        ...align,
      }}
      classNames={(info) => {
        const own = typeof classNames === 'function' ? classNames(info) : classNames;
        const overlayClasses = [own?.root, overlayClassName, OverlayClassName];
        return { ...own, root: overlayClasses.filter(Boolean).join(' ') };
      }}
    />
  );
}
