import { type ButtonProps, Steps } from 'antd';
import { refuseFirstClicks } from 'corvane-component';
import {
  type CSSProperties,
  type DragEvent,
  type ReactNode,
  useEffect,
  useLayoutEffect,
  useRef,
} from 'react';
import { styled } from 'styled-components';
import { CorVaneModal } from '#web/components/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';

const StepIndicator = styled(Steps)`
  && {
    margin: 8px 0 20px;
  }

  .ant-steps-item-finish svg {
    color: ${({ theme }) => theme.colorLinkPrimary};
  }
`;

const Content = styled.div`
  outline: none;
`;

function stopDrag(event: DragEvent) {
  event.preventDefault();
  event.stopPropagation();
}

/** Its effects run when the step is there: the library renders a dialog's content late while that opens. */
function StepContent({
  currentStep,
  canGoOn,
  children,
}: {
  currentStep: number;
  canGoOn: boolean;
  children: ReactNode;
}) {
  const content = useRef<HTMLDivElement>(null);
  // biome-ignore lint/correctness/useExhaustiveDependencies: a new step replaces or disables the focused button.
  useEffect(() => {
    function keepFocus() {
      const { activeElement } = document;
      const isLost = activeElement === document.body || activeElement?.matches(':disabled');
      if (isLost) content.current?.focus();
    }
    keepFocus();
    // The browser takes the focus from a hidden element only as it renders.
    let frame = requestAnimationFrame(() => {
      frame = requestAnimationFrame(keepFocus);
    });
    return () => cancelAnimationFrame(frame);
  }, [currentStep]);
  // biome-ignore lint/correctness/useExhaustiveDependencies: a new step puts another button under the pointer.
  useLayoutEffect(() => {
    const panel = content.current?.closest<HTMLElement>('.ant-modal-container');
    return canGoOn && panel ? refuseFirstClicks(panel) : undefined;
  }, [currentStep, canGoOn]);
  return (
    <Content ref={content} tabIndex={-1}>
      {children}
    </Content>
  );
}

/** The frame of a dialog with steps. Its last step brings its own buttons. */
export function MailMergeStepsModal({
  title,
  steps,
  currentStep,
  width = 700,
  maxHeight,
  children,
  onCancel,
  onPrevious,
  previousButtonProps,
  onNext,
  nextText,
  footerLeading,
  showFooter = true,
  closable = true,
}: {
  title: string;
  steps: readonly string[];
  currentStep: number;
  width?: number;
  maxHeight?: CSSProperties['maxHeight'];
  children: ReactNode;
  onCancel: () => void;
  onPrevious?: () => void;
  previousButtonProps?: ButtonProps;
  /** Without it, the primary button is disabled. */
  onNext?: () => unknown;
  nextText?: string;
  footerLeading?: ReactNode;
  showFooter?: boolean;
  closable?: boolean;
}) {
  const { t } = useTranslation();
  const previous = currentStep > 0 &&
    onPrevious && {
      cancelText: t('misctext.previous.step'),
      cancelButtonProps: previousButtonProps,
      onCancelButtonClick: onPrevious,
    };
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: it keeps drops from the compose page.
    <div onDragEnter={stopDrag} onDragOver={stopDrag} onDragLeave={stopDrag} onDrop={stopDrag}>
      <CorVaneModal
        {...previous}
        open
        maxHeight={maxHeight}
        footerLeading={footerLeading}
        onCancel={onCancel}
        size={width}
        titleOption={{ title, closable }}
        hideFooter={!showFooter || currentStep >= steps.length - 1}
        okText={nextText ?? t('misctext.next.step')}
        okButtonProps={{ disabled: !onNext }}
        onOk={() => void onNext?.()}
      >
        <StepIndicator
          size="small"
          current={currentStep}
          items={steps.map((step) => ({ title: step }))}
        />
        <StepContent currentStep={currentStep} canGoOn={onNext !== undefined}>
          {children}
        </StepContent>
      </CorVaneModal>
    </div>
  );
}
