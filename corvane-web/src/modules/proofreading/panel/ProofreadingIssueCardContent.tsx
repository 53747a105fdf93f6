import { CheckLOutlinedIcon, CloseLOutlinedIcon, IconButton } from 'corvane-component';
import { styled, useTheme } from 'styled-components';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import type { EditorProofreadingIssue } from '../runtime/types.ts';
import {
  compactProofreadingIssueOriginalText,
  getProofreadingIssueDisplayColor,
  getProofreadingIssueDisplayLabelKey,
  getProofreadingIssueFallbackExplanationKey,
} from './issueDisplay.ts';

const Card = styled.div`
  display: grid;
  grid-template-columns: 1fr auto;
  gap: 4px 8px;
  align-items: center;
  color: ${({ theme }) => theme.colorTextPrimary};
  line-height: 20px;
`;

const Label = styled.div`
  display: flex;
  align-items: center;
  gap: 6px;
  color: ${({ theme }) => theme.colorTextSecondary};
  font-size: ${({ theme }) => theme.fontSizeS};

  &::before {
    width: 8px;
    height: 8px;
    border-radius: 50%;
    background: var(--issue-color);
    content: '';
  }
`;

const Controls = styled.div`
  display: flex;
  position: relative;
  color: ${({ theme }) => theme.colorTextSecondary};
`;

const Change = styled.div`
  grid-column: 1 / -1;
  overflow-wrap: anywhere;

  del {
    color: ${({ theme }) => theme.colorTextTertiary};
  }

  ins {
    color: ${({ theme }) => theme.colorTextPrimary};
    font-weight: 600;
    text-decoration: none;
  }
`;

const Explanation = styled.div`
  grid-column: 1 / -1;
  color: ${({ theme }) => theme.colorTextTertiary};
  font-size: ${({ theme }) => theme.fontSizeS};
`;

export interface ProofreadingIssueActions {
  onAcceptIssue: (issueId: string) => void;
  onIgnoreIssue: (issueId: string) => void;
}

/** What is wrong, what is proposed, and the two decisions on it. */
export function ProofreadingIssueCardContent({
  issue,
  onAcceptIssue,
  onIgnoreIssue,
}: ProofreadingIssueActions & { issue: EditorProofreadingIssue }) {
  const { t } = useTranslation();
  const color = getProofreadingIssueDisplayColor(useTheme(), issue.type);
  const explanationKey = getProofreadingIssueFallbackExplanationKey(issue.type);
  const change = { original: issue.original.trim(), correction: issue.correction.trim() };
  return (
    <Card>
      <Label style={{ '--issue-color': color }}>
        {t(getProofreadingIssueDisplayLabelKey(issue.type))}
      </Label>
      <Controls>
        <IconButton
          size={28}
          title={t('editor.rooster.proofreading.accept', change)}
          icon={<CheckLOutlinedIcon size={16} />}
          onClick={() => onAcceptIssue(issue.id)}
        />
        <IconButton
          size={28}
          title={t('editor.rooster.proofreading.ignore', change)}
          icon={<CloseLOutlinedIcon size={16} />}
          onClick={() => onIgnoreIssue(issue.id)}
        />
      </Controls>
      <Change>
        {change.original && <del>{compactProofreadingIssueOriginalText(change.original)}</del>}{' '}
        <ins>{change.correction || t('editor.rooster.proofreading.remove')}</ins>
      </Change>
      {explanationKey && <Explanation>{t(explanationKey)}</Explanation>}
    </Card>
  );
}
