/*
 * Draws the small button that asks for a mail group to be expanded, with a spinner in place of the
 * plus icon while the work runs. It keeps no state of its own: the parent reports progress through
 * loading and does the expansion in onExpand.
 */
import {
  AddIcon,
  CorVaneTooltip,
  focusRingCss,
  resetNativeButtonCss,
  SpinLoadingOutlinedIcon,
} from 'corvane-component';
import { keyframes, styled } from 'styled-components';
import { useTranslation } from '#web/hooks/useTranslation.ts';

const spin = keyframes`
  to {
    rotate: 1turn;
  }
`;

/**
 * The rotation depends on the disabled state, which is set only while loading, so the plus icon
 * never spins.
 */
const Button = styled.button`
  ${resetNativeButtonCss}
  ${focusRingCss}
  display: inline-flex;
  flex: none;
  margin-right: 4px;
  border-radius: 4px;
  color: ${({ theme }) => theme.colorTextSecondary};

  &:hover {
    color: ${({ theme }) => theme.colorLinkPrimary};
  }

  &:disabled > * {
    animation: ${spin} 1s linear infinite;
  }
`;

export function ExpandMailGroupPrefix(props: { loading: boolean; onExpand: () => void }) {
  const { loading, onExpand } = props;
  const label = useTranslation().t('compose.recipient.expandMailGroup');
  return (
    <CorVaneTooltip placement="top" title={label}>
      <Button
        type="button"
        title={label}
        aria-label={label}
        disabled={loading}
        onClick={(event) => {
          // The click ends here, so that handlers on enclosing elements do not act on it too.
          event.preventDefault();
          event.stopPropagation();
          onExpand();
        }}
      >
        {loading ? <SpinLoadingOutlinedIcon size={14} /> : <AddIcon size={14} />}
      </Button>
    </CorVaneTooltip>
  );
}
