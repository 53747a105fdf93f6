/*
 * Puts the reason into an alert box, which assistive technology announces, and adds a retry button
 * on request.
 */
import type { ReactNode } from 'react';
import { TextButton } from '../TextButton.ts';
import { MessageFrame } from './MessageFrame.ts';

const defaultLocale = { retry: '重试' };

/** What went wrong, and a way to repeat it. */
export function ErrorMessage({
  reason,
  locale,
  retryVisible = false,
  onRetry,
}: {
  reason: ReactNode;
  locale?: Partial<typeof defaultLocale>;
  /**
   * This alone decides whether the button appears; passing onRetry is not enough.
   */
  retryVisible?: boolean;
  onRetry?: () => void;
}) {
  return (
    <MessageFrame role="alert">
      {reason}
      {retryVisible && (
        <TextButton type="button" onClick={onRetry}>
          {locale?.retry ?? defaultLocale.retry}
        </TextButton>
      )}
    </MessageFrame>
  );
}
