import { focusRingCss, resetNativeButtonCss, textEllipsisCss } from 'corvane-component';
import { styled } from 'styled-components';
import { DanceDot } from 'veldra-next';

const Prompt = styled.button.attrs({ type: 'button' })`
  ${resetNativeButtonCss}
  ${focusRingCss}
  display: flex;
  flex: 0 1 auto;
  min-width: 0;
  padding: 2px 8px;
  border-radius: ${({ theme }) => theme.radiusTertiary};
  color: ${({ theme }) => theme.colorTextSecondary};
  font-size: ${({ theme }) => theme.fontSizeS};

  &:not([aria-disabled]):hover {
    background: ${({ theme }) => theme.colorOverlayHover};
  }

  > span:first-child {
    ${textEllipsisCss}
    flex: 0 1 auto;
    min-width: 0;
  }
`;

/** What an answer was requested with. */
export function PromptDisplay({
  prompt,
  isGenerating,
  onClick,
  title = prompt,
}: {
  prompt: string;
  isGenerating: boolean;
  onClick?: () => void;
  /** What a click does, if that isn't obvious. */
  title?: string;
}) {
  const cursor = isGenerating ? 'wait' : onClick ? 'pointer' : 'not-allowed';
  // A press on a `disabled` button would take the focus out of the prompt.
  const isDisabled = isGenerating || !onClick;
  return (
    <Prompt
      title={title}
      aria-disabled={isDisabled || undefined}
      tabIndex={isDisabled ? -1 : undefined}
      style={{ cursor }}
      onClick={() => !isGenerating && onClick?.()}
    >
      <span>{prompt}</span>
      {isGenerating && <DanceDot dotNumber={3} />}
    </Prompt>
  );
}
