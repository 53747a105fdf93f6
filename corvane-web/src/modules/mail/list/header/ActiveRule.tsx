import {
  CloseIcon,
  focusRingCss,
  IconButton,
  LazyDropdown,
  resetNativeButtonCss,
  textEllipsisCss,
} from 'corvane-component';
import { type ReactNode, useMemo, useRef, useState } from 'react';
import { styled } from 'styled-components';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import type { MenuEntries } from './sortMenu.tsx';

const Frame = styled.div`
  display: flex;
  flex: none;
  align-items: center;
  border-radius: ${({ theme }) => theme.radiusSecondary};

  &[data-active='true'] {
    flex: 0 1 auto;
    min-width: 56px;
    margin-inline: 2px;
    padding-inline-start: 4px;
    background: ${({ theme }) => theme.colorPrimary3};
    color: ${({ theme }) => theme.colorLinkPrimary};
  }
`;

/** Its icon stays under the pointer when the rule's name appears. */
const MainButton = styled.button`
  ${resetNativeButtonCss}
  ${focusRingCss}
  display: flex;
  flex-direction: row-reverse;
  align-items: center;
  gap: 4px;
  min-width: 0;
  height: 28px;
  padding: 0 6px;
  border-radius: inherit;
  font-size: ${({ theme }) => theme.fontSizeS};
  font-weight: 500;

  [data-active='false'] > &:is(:hover, [aria-expanded='true']) {
    background: ${({ theme }) => theme.colorOverlayHover};
  }

  > :first-child {
    flex: none;
  }

  > b {
    ${textEllipsisCss}
    font-weight: inherit;
  }
`;

/**
 * The button of a filter or a sort order. While a rule is active, it shows the rule's `shortDesc`
 * and a second button that resets it.
 */
export function ActiveRule({
  iconNode,
  shortDesc,
  mainBtnTitle,
  desc = mainBtnTitle,
  menu,
  onReset,
  onLeave,
}: {
  iconNode: ReactNode;
  shortDesc?: string;
  mainBtnTitle: string;
  desc?: string;
  /** An entry that calls `keepOpen` leaves the menu open for a further choice. */
  menu: (keepOpen: () => void) => MenuEntries;
  onReset?: () => void;
  /** Called after a choice by mouse, with which the user is done here: the button has no use for keys. */
  onLeave?: () => void;
}) {
  const { t } = useTranslation();
  const [isOpen, setIsOpen] = useState(false);
  const staysOpen = useRef(false);
  const hasClicked = useRef(false);
  const mainButton = useRef<HTMLButtonElement>(null);
  const keepOpen = () => {
    staysOpen.current = true;
  };
  function changeOpen(next: boolean) {
    const willBeOpen = next || staysOpen.current;
    setIsOpen(willBeOpen);
    staysOpen.current = false;
    if (willBeOpen) return;
    if (hasClicked.current && document.activeElement === mainButton.current) onLeave?.();
    hasClicked.current = false;
  }
  // A folder switch changes what a closed menu would list, and nothing that shows.
  // biome-ignore lint/correctness/useExhaustiveDependencies: the entries matter while the menu is open
  const button = useMemo(
    () => (
      <LazyDropdown
        placement="bottomRight"
        open={isOpen}
        onOpenChange={changeOpen}
        menu={() => ({
          items: menu(keepOpen),
          onClick: ({ domEvent }) => {
            hasClicked.current = domEvent.type === 'click';
          },
        })}
      >
        <MainButton ref={mainButton} type="button" title={desc} aria-label={mainBtnTitle}>
          {iconNode}
          {shortDesc && <b>{shortDesc}</b>}
        </MainButton>
      </LazyDropdown>
    ),
    [isOpen, isOpen && menu, desc, mainBtnTitle, shortDesc],
  );
  return (
    <Frame data-active={shortDesc !== undefined}>
      {shortDesc !== undefined && (
        <IconButton
          size={20}
          title={t('misctext.reset')}
          icon={<CloseIcon size={12} />}
          onClick={({ detail }) => {
            mainButton.current?.focus();
            onReset?.();
            if (detail > 0 && document.activeElement === mainButton.current) onLeave?.();
          }}
        />
      )}
      {button}
    </Frame>
  );
}
