/*
 * Fills its parent with the agreement and one button below it. It holds no state: a tap just calls
 * onConfirm, and the page stays until the caller unmounts it.
 */
import { styled } from 'styled-components';
import { COLORS } from 'veldra-next';
import { AgreementFrame, agreementTexts } from '../AgreementFrame.tsx';

/**
 * In this column the frame grows into the free height, while the button keeps its 44px.
 */
const Page = styled.div`
  display: flex;
  flex-direction: column;
  height: 100%;
  min-height: 400px;
  background: ${COLORS.Background};
`;

const AgreeButton = styled.button`
  flex: none;
  height: 44px;
  margin: 12px 16px;
  border: 0;
  border-radius: 8px;
  color: ${COLORS.Background};
  background: ${COLORS.Primary};
  font: inherit;
  font-size: 16px;
`;

/** Asks for the agreement on a phone's page. The caller removes it. */
export function ProtocolModal({
  onConfirm,
  locale,
}: {
  onConfirm?: () => void;
  locale?: Pick<Partial<typeof agreementTexts>, 'confirm'>;
}) {
  return (
    <Page>
      <AgreementFrame />
      <AgreeButton type="button" onClick={onConfirm}>
        {locale?.confirm ?? agreementTexts.confirm}
      </AgreeButton>
    </Page>
  );
}
