import {
  AIWritingLOutlinedIcon,
  AiIconSvgGradientWrapper,
  resetNativeButtonCss,
  useReactiveValue,
} from 'corvane-component';
import { styled } from 'styled-components';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { ToolLabel } from '#web/service/assistant/index.ts';
import type { ComposeAssistantPlaceProps } from '#web/service/contributions/index.ts';

/** The toolbar's button does the same for the keyboard. */
const Entry = styled.button.attrs({ type: 'button', tabIndex: -1 })`
  ${resetNativeButtonCss}
  /* Who clicks into the first line to write must not hit it. */
  float: inline-end;
  max-width: calc(100% - 12px);
  margin: 0 6px;
  vertical-align: top;
  color: ${({ theme }) => theme.colorTextLink};
  pointer-events: auto;

  &:hover {
    text-decoration: underline;
  }
`;

/** In an empty mail: lets the assistant write about its subject. */
export function ComposeSubjectAiPlaceholder({
  composer,
  onWrite,
  onReach,
}: Pick<ComposeAssistantPlaceProps, 'composer'> & { onWrite: () => void; onReach?: () => void }) {
  const { t } = useTranslation();
  const subject = useReactiveValue(composer).value.mailData.subject.trim();
  return (
    <Entry onPointerEnter={onReach} onClick={onWrite}>
      <ToolLabel
        name={
          subject ? t('ai.compose.placeholder.subject', { subject }) : t('ai.compose.placeholder')
        }
        icon={
          <AiIconSvgGradientWrapper>
            <AIWritingLOutlinedIcon size={16} />
          </AiIconSvgGradientWrapper>
        }
      />
    </Entry>
  );
}
