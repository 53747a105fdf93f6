import { IconButton } from 'corvane-component';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import type { useTranslationFeedback } from './useTranslationFeedback.ts';

function Thumb({ isUp, isFilled }: { isUp: boolean; isFilled: boolean }) {
  return (
    <svg
      aria-hidden="true"
      viewBox="0 0 24 24"
      width={16}
      height={16}
      fill={isFilled ? 'currentColor' : 'none'}
      stroke="currentColor"
      strokeWidth={1.6}
      strokeLinejoin="round"
      style={{ rotate: isUp ? undefined : '180deg' }}
    >
      <path d="M3 10h4v10H3zM7 10l4-7c2 0 3 1 3 3l-.6 3H19a2 2 0 0 1 2 2.4l-1.4 7A2 2 0 0 1 17.6 20H7z" />
    </svg>
  );
}

export function FeedbackControl({ choice, choose }: ReturnType<typeof useTranslationFeedback>) {
  const { t } = useTranslation();
  return (
    <span style={{ display: 'flex' }}>
      {(['like', 'dislike'] as const).map((value) => (
        <IconButton
          key={value}
          size={28}
          title={t(`translation.feedback.${value}`)}
          aria-pressed={choice === value}
          icon={<Thumb isUp={value === 'like'} isFilled={choice === value} />}
          onClick={() => choose(value)}
        />
      ))}
    </span>
  );
}
