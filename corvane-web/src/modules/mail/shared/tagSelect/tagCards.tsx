import { Input } from 'antd';
import { CorVaneButton, TagsLFilledIcon, useRunningFn } from 'corvane-component';
import { TagColorOptions } from 'corvane-core-sdk/constants';
import { type KeyboardEvent, type ReactNode, useState } from 'react';
import { styled } from 'styled-components';
import { designSpecModalMaskStyle, TagColorSelect } from '#web/components/index.ts';
import { useSaveLock } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { DialogButtons } from '../DialogButtons.ts';

const Mask = styled.div`
  position: absolute;
  inset: 0;
  display: flex;
  align-items: center;
  padding: 12px;
  border-radius: inherit;
`;

const Card = styled.form`
  display: flex;
  flex: 1;
  flex-direction: column;
  gap: 8px;
  min-width: 0;
  padding: 12px;
  border-radius: ${({ theme }) => theme.radiusPrimary};
  background: ${({ theme }) => theme.colorBackgroundElevated};
  color: ${({ theme }) => theme.colorTextSecondary};
  overflow-wrap: anywhere;
  white-space: normal;

  > strong {
    color: ${({ theme }) => theme.colorTextPrimary};
    font-weight: 600;
  }
`;

interface CardProps {
  title: string;
  onCancel: () => void;
  /** Resolves to whether it worked; the card stays for another try if not. */
  onConfirm: () => Promise<boolean>;
}

function PanelCard(
  props: CardProps & { okText: string; children: ReactNode; focusCancel?: boolean },
) {
  const { title, okText, onCancel, onConfirm, children, focusCancel } = props;
  const { t } = useTranslation();
  const [isRunning, confirm] = useRunningFn(onConfirm);
  const fields = useSaveLock(isRunning);

  // Escape closes the card only, not the popup around it.
  function handleKey(event: KeyboardEvent) {
    if (event.key !== 'Escape' || event.nativeEvent.isComposing) return;
    event.stopPropagation();
    onCancel();
  }

  return (
    <Mask
      style={designSpecModalMaskStyle}
      onClick={({ target, currentTarget }) => target === currentTarget && onCancel()}
    >
      <Card
        role="dialog"
        noValidate
        aria-label={title}
        onKeyDown={handleKey}
        onSubmit={(event) => {
          event.preventDefault();
          event.stopPropagation();
          if (!isRunning) void confirm();
        }}
      >
        <strong>{title}</strong>
        <div ref={fields} style={{ display: 'contents' }}>
          {children}
        </div>
        <DialogButtons style={{ marginTop: 4 }}>
          <CorVaneButton autoFocus={focusCancel} onClick={onCancel}>
            {t('misctext.cancel')}
          </CorVaneButton>
          <CorVaneButton type="primary" htmlType="submit" loading={isRunning}>
            {okText}
          </CorVaneButton>
        </DialogButtons>
      </Card>
    </Mask>
  );
}

export function DeleteTagConfirmCard(props: CardProps) {
  const { t } = useTranslation();
  return (
    <PanelCard {...props} okText={t('misctext.delete')} focusCancel>
      {t('prompt.question.tag.delete')}
    </PanelCard>
  );
}

export function CreateTagCard({
  initialName,
  onCancel,
  onConfirm,
}: {
  initialName: string;
  onCancel: () => void;
  onConfirm: (tag: { name: string; color: string }) => Promise<boolean>;
}) {
  const { t } = useTranslation();
  const [name, setName] = useState(initialName);
  const [color, setColor] = useState<string>(TagColorOptions[1]);
  return (
    <PanelCard
      title={t('mail.tag.create')}
      okText={t('mail.nav.create')}
      onCancel={onCancel}
      onConfirm={() => onConfirm({ name, color })}
    >
      <Input
        autoFocus
        required
        value={name}
        aria-label={t('mail.tag.input.name.placeholder')}
        placeholder={t('mail.tag.input.name.placeholder')}
        prefix={<TagsLFilledIcon size={16} style={{ color }} />}
        onChange={({ target }) => setName(target.value)}
      />
      <TagColorSelect style={{ alignSelf: 'center' }} onSelect={(one) => setColor(one.color)} />
    </PanelCard>
  );
}
