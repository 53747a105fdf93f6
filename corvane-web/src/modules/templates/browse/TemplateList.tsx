/*
 * Lists the templates in groups, as buttons that can be walked through with the arrow keys. It
 * keeps no selection of its own: a click or an arrow key calls `onSelect`, and `activeId` from the
 * parent marks the current item.
 */
import { focusRingCss, resetNativeButtonCss, textEllipsisCss } from 'corvane-component';
import { Fragment, type KeyboardEvent } from 'react';
import { styled } from 'styled-components';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import type { TemplateGroup } from './templateData.ts';

const List = styled.nav`
  padding: 0 8px 8px;

  h3 {
    margin: 8px 16px 4px;
    color: ${({ theme }) => theme.colorTextSecondary};
    font-size: ${({ theme }) => theme.fontSizeS};
    font-weight: 500;
  }
`;

/**
 * The negative `outline-offset` draws the focus ring inside the item, where the edge of a
 * scrolling parent can't cut it off.
 */
const Item = styled.button`
  ${resetNativeButtonCss}
  ${focusRingCss}
  ${textEllipsisCss}
  display: block;
  width: 100%;
  height: 36px;
  padding: 0 16px;
  border-radius: ${({ theme }) => theme.radiusSecondary};
  outline-offset: -2px;
  text-align: start;

  &:hover {
    background: ${({ theme }) => theme.colorOverlayHover};
  }

  &[aria-current='true'] {
    background: ${({ theme }) => theme.colorBackgroundTagActivePrimary};
    color: ${({ theme }) => theme.colorTagActivePrimary};
    font-weight: 500;
  }
`;

function stepWithArrows(event: KeyboardEvent) {
  const step = { ArrowDown: 1, ArrowUp: -1 }[event.key];
  if (!step) return;
  // Keeps the arrow key from scrolling the list as well.
  event.preventDefault();
  const items = [...event.currentTarget.querySelectorAll('button')];
  // Runs across the groups, as the buttons are taken in document order. From the first item,
  // ArrowUp gives 0 - 1 = -1, which holds no button, so focus stays; the same goes for ArrowDown
  // on the last item.
  const next = items[items.findIndex((item) => item.matches(':focus')) + step];
  next?.focus();
  // The click selects the item through its `onClick`, so selection follows focus.
  next?.click();
}

export function TemplateList(props: {
  groups: readonly TemplateGroup[];
  activeId: string | undefined;
  onSelect: (id: string) => void;
}) {
  const { t } = useTranslation();
  // The key listener sits on the list and gets the events that bubble up from the buttons. A group
  // without a title has the empty key, so there should be no more than one.
  return (
    <List aria-label={t('template.insert')} onKeyDown={stepWithArrows}>
      {props.groups.map(({ titleKey, values }) => (
        <Fragment key={titleKey ?? ''}>
          {titleKey && <h3>{t(titleKey)}</h3>}
          {values.map(({ id, name }) => (
            <Item
              key={id}
              type="button"
              title={name}
              aria-current={id === props.activeId}
              onClick={() => props.onSelect(id)}
            >
              {name}
            </Item>
          ))}
        </Fragment>
      ))}
    </List>
  );
}
