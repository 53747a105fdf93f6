/*
 * Lays out the header entrances in a row, in the order given, and puts the settings entrance at
 * the end if there is a handler for it. Each item's own drawer or modal is rendered right beside
 * its button.
 */
import { Fragment } from 'react';
import { styled } from 'styled-components';
import { type FunctionalItem, HeaderFunctionalItem } from './HeaderFunctionalItem.tsx';
import { SettingsEntrance, type SettingsEntranceProps } from './SettingsEntrance.tsx';

export type { FunctionalItem };

const Row = styled.div`
  display: flex;
  align-items: center;
`;

/** The row of entrances. The settings entrance needs an account, and `onOpenQuickSetting`. */
export function FunctionalArea({
  functionalItems,
  iconMarginRight,
  onOpenQuickSetting,
  ...settings
}: Partial<SettingsEntranceProps> & {
  functionalItems: readonly FunctionalItem[];
  iconMarginRight?: number;
}) {
  // The menu state is reported as a list of open keys: an item with the key 'help' sends ['help']
  // on opening and an empty list on closing.
  return (
    <Row style={{ gap: iconMarginRight }}>
      {functionalItems.map(({ key, ctxHolder, onMenuOpenChange, ...item }) => (
        <Fragment key={key}>
          <HeaderFunctionalItem
            {...item}
            onOpenChange={(isOpen) => onMenuOpenChange?.(isOpen ? [key] : [])}
          />
          {ctxHolder}
        </Fragment>
      ))}
      {onOpenQuickSetting && (
        <SettingsEntrance {...settings} onOpenQuickSetting={onOpenQuickSetting} />
      )}
    </Row>
  );
}
