import { Button, Popover, type PopoverProps } from 'antd';
import { parseAddr } from 'corvane-spec';
import { type ReactElement, type SyntheticEvent, useState } from 'react';
import { styled } from 'styled-components';
import { MailAvatarV2 } from '#web/components/index.ts';
import { useApp } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';

const Card = styled.div`
  display: grid;
  grid-template-columns: auto minmax(0, 1fr);
  align-items: center;
  gap: 12px;
  width: 280px;
  overflow-wrap: anywhere;
`;

const Address = styled.div`
  color: ${({ theme }) => theme.colorTextSecondary};
  font-size: ${({ theme }) => theme.fontSizeS};
  user-select: text;
`;

interface CardMenuProps {
  address: string;
  displayName?: string;
  placement?: PopoverProps['placement'];
  children: ReactElement;
}

const stopPropagation = (event: SyntheticEvent) => event.stopPropagation();

function PeopleCard({ email, name, onDone }: { email: string; name: string; onDone: () => void }) {
  const { t } = useTranslation();
  const { startCompose } = useApp().mail;
  function compose() {
    onDone();
    startCompose?.({ to: [{ name, email }] });
  }
  return (
    <Card role="dialog" aria-label={name} onClick={stopPropagation} onContextMenu={stopPropagation}>
      <MailAvatarV2 displayEmail={email} displayName={name} />
      <div>
        <strong>{name}</strong>
        <Address>{email}</Address>
      </div>
      {startCompose && (
        <Button style={{ gridColumn: '1 / -1' }} onClick={compose}>
          {t('people.card.sendMail')}
        </Button>
      )}
    </Card>
  );
}

/** Shows the card of an email address when its child is clicked; other text gets no card. */
export function ControlledPeopleInfoCardMenu({
  address,
  displayName,
  placement = 'bottomLeft',
  visible,
  onVisibleChange,
  children,
}: CardMenuProps & { visible: boolean; onVisibleChange: (visible: boolean) => void }) {
  if (parseAddr(address).isErr()) return children;
  const name = displayName || address.slice(0, address.lastIndexOf('@'));
  return (
    <Popover
      trigger="click"
      arrow={false}
      placement={placement}
      open={visible}
      onOpenChange={onVisibleChange}
      destroyOnHidden
      content={<PeopleCard email={address} name={name} onDone={() => onVisibleChange(false)} />}
    >
      {children}
    </Popover>
  );
}

export function PeopleInfoCardMenu({
  defaultVisible = false,
  ...props
}: CardMenuProps & { defaultVisible?: boolean }) {
  const [visible, setVisible] = useState(defaultVisible);
  return <ControlledPeopleInfoCardMenu {...props} visible={visible} onVisibleChange={setVisible} />;
}
