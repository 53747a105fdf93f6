/*
 * Joins a text button with an optional arrow button that opens a menu of further choices. The
 * remaining div props go to the element around both.
 */
import type { MenuProps } from 'antd';
import { CorVaneButton, DownArrowIcon, Dropdown, IconButton } from 'corvane-component';
import type { ComponentProps, ReactNode } from 'react';
import { styled } from 'styled-components';
import { useTranslation } from '#web/hooks/useTranslation.ts';

const Parts = styled.div`
  display: inline-flex;
  align-items: center;
`;

export function SplitButton({
  title,
  icon,
  dropdown,
  disabled = false,
  onClick,
  ...container
}: Omit<ComponentProps<'div'>, 'onClick'> & {
  title: string;
  icon: ReactNode;
  /**
   * Without it there is no arrow. An empty array still shows one, as only a falsy value leaves it
   * out.
   */
  dropdown?: MenuProps['items'];
  /**
   * Applies to the main button only; the arrow still opens its menu.
   */
  disabled?: boolean;
  onClick: () => void;
}) {
  const { t } = useTranslation();
  return (
    <Parts {...container}>
      <CorVaneButton
        type="text"
        aria-label={title}
        icon={icon}
        disabled={disabled}
        onClick={onClick}
      >
        {title}
      </CorVaneButton>
      {dropdown && (
        <Dropdown trigger={['click']} menu={{ items: dropdown }}>
          <IconButton size={24} title={t('misctext.more')} icon={<DownArrowIcon size={12} />} />
        </Dropdown>
      )}
    </Parts>
  );
}
