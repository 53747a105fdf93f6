/*
 * Lays out a phone's navigation bar by sorting its item children into left, centre and right. The
 * bar reads the align prop from the child elements before they render, so the order in which they
 * are written matters just within a side.
 */
import { Children, type ComponentProps, isValidElement, type ReactElement } from 'react';
import { styled } from 'styled-components';
import { mergeRestProps } from '../props/mergeProps.ts';
import { COLORS } from '../theme/colors.ts';

interface ItemProps extends ComponentProps<'div'> {
  align?: 'left' | 'center' | 'right';
}

const Bar = styled.div`
  display: flex;
  align-items: center;
  min-height: 44px;
  padding: var(--sat, 0) 8px 0;
  color: ${COLORS.Text_1};
  background: ${COLORS.Background};
`;

/**
 * The centre takes the space that the sides leave, so its content is centred in that space and not
 * in the whole bar.
 */
const Item = styled.div`
  display: flex;
  flex: none;
  align-items: center;
  min-width: 0;

  &[data-align='center'] {
    flex: 1;
    justify-content: center;
    font-weight: 500;
  }
`;

/** What stands in a navigation bar: to the left unless it says otherwise. */
export function NavigationBarMobileItem({ align = 'left', ...rest }: ItemProps) {
  return <Item data-align={align} {...mergeRestProps(rest, 'vlx-navbar-item')} />;
}

/** The bar at the top of a phone's page. It shows one item in its centre. */
export function NavBar({ children, ...rest }: ComponentProps<'div'>) {
  // The type is compared by identity, so items wrapped in a fragment or in another component are
  // dropped, as is any other child.
  const items = Children.toArray(children).filter(
    (child): child is ReactElement<ItemProps> =>
      isValidElement(child) && child.type === NavigationBarMobileItem,
  );
  // The default of the item component is not yet applied to the element's props, so a missing or
  // unknown align has to be read as left here too.
  const isIn = (side: ItemProps['align']) => (item: ReactElement<ItemProps>) =>
    (item.props.align === 'center' || item.props.align === 'right' ? item.props.align : 'left') ===
    side;
  // With children but no centre item, an empty one is rendered to push the right side to the end.
  // Of several centre items the first is shown; a bar without children stays empty.
  return (
    <Bar {...mergeRestProps(rest, 'vlx-navbar')}>
      {Children.count(children) > 0 && (
        <>
          {items.filter(isIn('left'))}
          {items.find(isIn('center')) ?? <NavigationBarMobileItem align="center" />}
          {items.filter(isIn('right'))}
        </>
      )}
    </Bar>
  );
}
