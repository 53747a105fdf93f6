import { IconButton, VisibilityOutlinedIcon } from 'corvane-component';
import { useState } from 'react';
import { styled } from 'styled-components';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { ellipsisTextInMiddle } from './ellipsisTextInMiddle.ts';

const Row = styled.span`
  display: inline-flex;
  align-items: center;
  gap: 8px;
`;

/** A phone number that stays masked until the user reveals it. */
export function PhonePrivacyViewer({
  phone,
  onShowFullNumber,
}: {
  phone: string;
  onShowFullNumber?: () => void;
}) {
  const { t } = useTranslation();
  const [isRevealed, setIsRevealed] = useState(false);
  return (
    <Row>
      <span>{isRevealed ? phone : ellipsisTextInMiddle({ text: phone, maxLength: 6 })}</span>
      {!isRevealed && (
        <IconButton
          size={20}
          title={t('phone.showFullNumber')}
          icon={<VisibilityOutlinedIcon size={16} />}
          onClick={() => {
            setIsRevealed(true);
            onShowFullNumber?.();
          }}
        />
      )}
    </Row>
  );
}
