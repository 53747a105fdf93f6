import type { MenuProps } from 'antd';
import { CorVaneTooltip, Dropdown, HeaderIconButton, SettingIcon } from 'corvane-component';
import { Fragment, type ReactElement, type ReactNode } from 'react';
import { useTranslation } from 'react-i18next';
import { styled } from 'styled-components';

/** One entrance of the header. */
export type FunctionalItem = {
  key: string;
  /** 16 pixels wide. */
  icon: ReactNode;
  title: string;
  onClick?: () => void;
  showRedDot?: boolean;
  menu?: MenuProps['items'];
  /** The drawer or modal that the entrance owns. */
  ctxHolder?: ReactNode;
  /** Anchors a popover to the entrance. */
  wrapper?: (entrance: ReactElement) => ReactElement;
  /** A tag shows its title instead of its icon. */
  type?: 'button' | 'tag';
};

const Row = styled.div`
  display: flex;
  align-items: center;
`;

const Button = styled(HeaderIconButton)`
  position: relative;
  color: inherit;

  &[data-red-dot='true']::after {
    content: '';
    position: absolute;
    top: 5px;
    right: 5px;
    width: 7px;
    height: 7px;
    border-radius: 50%;
    background: ${({ theme }) => theme.colorError};
  }
`;

const Tag = styled(Button)`
  width: auto;
  height: 24px;
  margin-right: 4px;
  padding: 0 10px;
  border-radius: 12px;
  color: ${({ theme }) => theme.headerTagColor};
  background: ${({ theme }) => theme.headerTagBackgroundColor};
  font-size: ${({ theme }) => theme.fontSizeS};
  font-weight: 500;

  &:hover:not(:disabled) {
    background: ${({ theme }) => theme.headerTagBackgroundHoverColor};
  }
`;

export function FunctionalArea({
  functionalItems,
  iconMarginRight,
  onOpenQuickSetting,
}: {
  functionalItems: readonly FunctionalItem[];
  iconMarginRight?: number;
  onOpenQuickSetting?: () => void;
}) {
  const { t } = useTranslation();
  return (
    <Row style={{ gap: iconMarginRight }}>
      {functionalItems.map(({ key, ctxHolder, ...item }) => (
        <Fragment key={key}>
          <HeaderFunctionalItem {...item} />
          {ctxHolder}
        </Fragment>
      ))}
      {onOpenQuickSetting && (
        <HeaderFunctionalItem
          title={t('shell.module.settings')}
          icon={<SettingIcon />}
          onClick={onOpenQuickSetting}
        />
      )}
    </Row>
  );
}

function HeaderFunctionalItem({
  title,
  icon,
  onClick,
  showRedDot,
  menu,
  wrapper = (entrance) => entrance,
  type,
}: Omit<FunctionalItem, 'key' | 'ctxHolder'>) {
  if (type === 'tag')
    return wrapper(<Tag hasTooltip title={title} icon={title} onClick={onClick} />);

  const button = (
    <Button
      hasTooltip={!menu}
      title={title}
      icon={icon}
      data-red-dot={showRedDot}
      onClick={onClick}
    />
  );
  return menu ? (
    <Dropdown autoFocus destroyOnHidden trigger={['click']} menu={{ items: menu }}>
      {wrapper(button)}
    </Dropdown>
  ) : (
    <CorVaneTooltip title={title} placement="bottom">
      {wrapper(button)}
    </CorVaneTooltip>
  );
}
