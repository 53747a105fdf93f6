import type { MenuProps } from 'antd';
import {
  CheckOutlinedIcon,
  DownArrowOutlinedIcon,
  focusRingCss,
  LazyDropdown,
  resetNativeButtonCss,
  textEllipsisCss,
} from 'corvane-component';
import type { SenderOption } from 'corvane-core-sdk';
import { isSameEmail, type Person } from 'corvane-spec';
import { useId } from 'react';
import { styled } from 'styled-components';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { insertBetweenGroups } from '#web/utils/index.ts';
import { ContactName } from './ContactName.tsx';

type MenuItems = NonNullable<MenuProps['items']>;

const Trigger = styled.button`
  ${resetNativeButtonCss}
  ${focusRingCss}
  display: inline-flex;
  align-items: center;
  gap: 12px;
  max-width: calc(100% + 8px);
  height: 28px;
  margin-left: -8px;
  padding: 0 8px;
  border-radius: ${({ theme }) => theme.radiusTertiary};
  color: ${({ theme }) => theme.colorTextTertiary};

  &:hover {
    background: ${({ theme }) => theme.colorOverlayHover};
  }
`;

const Current = styled.span`
  ${textEllipsisCss}
  color: ${({ theme }) => theme.colorTextPrimary};
`;

const Address = styled.span`
  color: ${({ theme }) => theme.colorTextTertiary};
`;

const OptionRow = styled.span`
  display: flex;
  align-items: center;
  gap: 8px;
`;

const CheckSlot = styled.span`
  display: flex;
  flex: none;
  width: 16px;
  height: 16px;
`;

const OptionText = styled.span`
  max-width: 300px;
  white-space: normal;
  overflow-wrap: anywhere;
`;

function Sender({ sender: { name, email } }: { sender: Person }) {
  return (
    <>
      {name || <ContactName email={email} />} <Address>{email}</Address>
    </>
  );
}

/** Shows the sender, and offers the user's other addresses and those they may write for. */
export function ComposeSenderInfo({
  labelId,
  from,
  options,
  onChange,
}: {
  /** The element that names the field. */
  labelId: string;
  from: Person;
  options: readonly SenderOption[];
  onChange: (from: Person) => void;
}) {
  const { t } = useTranslation();
  const id = useId();
  const current = (
    <Current>
      <Sender sender={from} />
    </Current>
  );
  if (options.length < 2) return current;

  const getItems = (...types: SenderOption['type'][]) =>
    options
      .filter(({ type }) => types.includes(type))
      .map(({ type, from: sender }) => {
        const isChosen = isSameEmail(sender.email, from.email);
        return {
          key: `${type} ${sender.email}`,
          onClick: () => onChange(sender),
          label: (
            <OptionRow aria-current={isChosen}>
              <CheckSlot>{isChosen && <CheckOutlinedIcon size={16} />}</CheckSlot>
              <OptionText>
                <Sender sender={sender} />
              </OptionText>
            </OptionRow>
          ),
        };
      });

  function getGroup(title: string, ...types: SenderOption['type'][]): MenuItems {
    const children = getItems(...types);
    return children.length > 0 ? [{ type: 'group', key: title, label: title, children }] : [];
  }

  const getMenu = () => ({
    items: insertBetweenGroups<MenuItems[number]>(
      [
        getGroup(t('compose.sender.own'), 'default', 'alias'),
        getGroup(t('compose.sender.pop'), 'pop'),
        getGroup(t('compose.sender.behalf'), 'mailBehalf', 'calendarBehalf'),
      ],
      (position) => ({ type: 'divider', key: `divider-${position}` }),
    ),
  });

  return (
    <LazyDropdown menu={getMenu}>
      <Trigger type="button" id={id} aria-labelledby={`${labelId} ${id}`}>
        {current}
        <DownArrowOutlinedIcon size={12} />
      </Trigger>
    </LazyDropdown>
  );
}
