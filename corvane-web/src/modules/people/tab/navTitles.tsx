import { IconButton, MoreIcon, twoLinesCss, useContextMenu } from 'corvane-component';
import type { MouseEvent, ReactNode } from 'react';
import { styled } from 'styled-components';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { getTipsNumString } from '#web/utils/index.ts';

const Line = styled.span`
  display: flex;
  flex: 1;
  align-items: center;
  min-width: 0;
  padding-right: 4px;

  > :first-child {
    ${twoLinesCss}
    flex: 1;
    margin-block: 6px;
  }

  [data-count] {
    padding: 0 6px;
    color: ${({ theme }) => theme.colorTextSecondary};
    font-size: ${({ theme }) => theme.fontSizeS};
  }

  [role='treeitem']:not(:hover, :focus-visible, :has(:focus-visible)) & [data-hover-menu] {
    opacity: 0;
  }

  [role='treeitem']:is(:hover, :focus-visible, :has(:focus-visible))
    &:has([data-hover-menu])
    [data-count] {
    visibility: hidden;
  }

  /* The tree is one tab stop: only the focused row's menu follows it. */
  [role='treeitem']:not(:hover, :focus-within) & [data-hover-menu] {
    visibility: hidden;
  }
`;

const MenuArea = styled.span`
  display: flex;
`;

/** The menu takes the place of the count, so that the name keeps its lines. */
const End = styled.span`
  display: grid;
  align-items: center;

  > * {
    grid-area: 1 / 1;
    justify-self: end;
  }
`;

function keepFromRow(event: MouseEvent) {
  event.preventDefault();
  event.stopPropagation();
}

interface TitleProps {
  text: string;
  onClick?: () => void;
}

export function NavCategoryTitle({ text, menu, onClick }: TitleProps & { menu?: ReactNode }) {
  return (
    <Line onClick={onClick}>
      <span title={text}>{text}</span>
      <MenuArea onClick={keepFromRow}>{menu}</MenuArea>
    </Line>
  );
}

export function NavSubTitle({
  text,
  hoverMenu,
  tipsNum,
  onClick,
}: TitleProps & { hoverMenu?: ReactNode; tipsNum?: number }) {
  return (
    <Line onClick={onClick}>
      <span title={text}>{text}</span>
      <End>
        {Boolean(tipsNum) && <span data-count>{getTipsNumString(tipsNum)}</span>}
        {hoverMenu && (
          <MenuArea data-hover-menu onClick={keepFromRow}>
            {hoverMenu}
          </MenuArea>
        )}
      </End>
    </Line>
  );
}

/** One menu for all rows of a tree. Render `contextMenuHolder` outside the tree. */
export function useRowMenu() {
  const { t } = useTranslation();
  const { openContextMenu, contextMenuHolder } = useContextMenu();

  const renderMenuButton = (items: ReactNode, title: string = t('misctext.more')) => (
    <IconButton
      size={24}
      title={title}
      aria-haspopup="menu"
      icon={<MoreIcon size={16} />}
      onClick={(event) => {
        const { currentTarget: button, target } = event;
        const { left: clientX, bottom: clientY } = button.getBoundingClientRect();
        const preventDefault = () => event.preventDefault();
        openContextMenu({ clientX, clientY, target, preventDefault }, { items, button });
      }}
    />
  );
  return { renderMenuButton, openContextMenu, contextMenuHolder };
}
