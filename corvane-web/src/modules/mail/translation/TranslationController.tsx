import { Button, Segmented, Spin } from 'antd';
import {
  CloseIcon,
  ErrorFilledIcon,
  GlobalTranslateLOutlinedIcon,
  IconButton,
  LineArrowRightIcon,
  WarningIcon,
} from 'corvane-component';
import { styled } from 'styled-components';
import { ErrorMessage } from '#web/components/feedback/ErrorMessage.tsx';
import { useTranslatorSupportedLanguages } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { LinkButton } from '../shared/LinkButton.ts';
import { FeedbackControl } from './FeedbackControl.tsx';
import { LanguageSelector } from './LanguageSelector.tsx';
import type { FailurePrompt } from './resolveFailurePrompt.ts';
import type { TranslationViewerMode } from './TranslationViewer.tsx';
import { autoDetectSourceLanguage } from './translationLanguages.ts';
import type { MailTranslateController } from './useMailDetailTranslateController.ts';

const Bar = styled.section`
  display: flex;
  align-items: flex-start;
  gap: 8px;
  margin-bottom: 12px;
  padding: 6px 6px 6px 12px;
  border-radius: ${({ theme }) => theme.radiusSecondary};
  background: ${({ theme }) => theme.colorOverlayHover};
  color: ${({ theme }) => theme.colorTextSecondary};
`;

const Controls = styled.div`
  display: flex;
  flex: 1;
  flex-wrap: wrap;
  align-items: center;
  gap: 4px 8px;
  min-width: 0;
  min-height: 28px;
`;

const Trailing = styled.div`
  display: flex;
  flex-wrap: wrap;
  align-items: center;
  gap: 4px 12px;
  margin-inline-start: auto;
`;

const Failure = styled.div<{ $level: FailurePrompt['level'] }>`
  display: flex;
  flex-basis: 100%;
  align-items: center;
  gap: 8px;
  min-height: 28px;
  color: ${({ theme }) => theme.colorTextPrimary};

  > :first-child {
    flex: none;
    color: ${({ theme, $level }) => ($level === 'error' ? theme.colorError : theme.colorWarning)};
  }
`;

type Props = { controller: MailTranslateController };

function FailureNotice({ text, code, level }: FailurePrompt) {
  const { t } = useTranslation();
  const Icon = level === 'error' ? ErrorFilledIcon : WarningIcon;
  return (
    <Failure role="alert" $level={level}>
      <Icon size={16} />
      <span>{code ? <ErrorMessage message={text} code={code} t={t} /> : text}</span>
    </Failure>
  );
}

function TranslationControls({ controller }: Props) {
  const { t } = useTranslation();
  const languages = useTranslatorSupportedLanguages();
  const { status, failurePrompt, isLegacy } = controller;
  if (status === 'loading') {
    return (
      <>
        <Spin size="small" />
        <span role="status">{t('translation.controller.loading')}</span>
      </>
    );
  }

  const failure = failurePrompt && <FailureNotice {...failurePrompt} />;
  const lead = failure ?? <GlobalTranslateLOutlinedIcon size={16} />;
  const targetSelector = (
    <LanguageSelector
      label={t('translation.controller.targetLanguage')}
      languages={languages}
      value={controller.targetLanguage}
      onChange={controller.selectTargetLanguage}
    />
  );
  const bothSelectors = (
    <>
      <LanguageSelector
        label={t('translation.controller.sourceLanguage')}
        languages={languages}
        extraLanguage={{
          language: autoDetectSourceLanguage,
          name: t('translation.controller.detect'),
        }}
        value={controller.sourceLanguage}
        onChange={controller.selectSourceLanguage}
      />
      <LineArrowRightIcon size={16} />
      {targetSelector}
    </>
  );
  const translate = () => controller.translateTo();

  if (status !== 'success') {
    return (
      <>
        {isLegacy ? failure : lead}
        {!isLegacy && t('translation.controller.translateInto')}
        {isLegacy ? bothSelectors : targetSelector}
        <Button size="small" onClick={translate}>
          {t('translation.controller.translate')}
        </Button>
      </>
    );
  }
  return (
    <>
      {lead}
      {t(`translation.controller.${isLegacy ? 'translatedFrom' : 'translatedInto'}`)}
      {isLegacy ? bothSelectors : targetSelector}
      {failure && <LinkButton onClick={translate}>{t('misctext.retry')}</LinkButton>}
      <FeedbackControl {...controller.feedback} />
      <Trailing>
        <Segmented<TranslationViewerMode>
          size="small"
          aria-label={t('translation.viewer.mode')}
          value={controller.viewerMode}
          onChange={controller.setViewerMode}
          options={[
            { value: 'translation-only', label: t('translation.viewer.translation') },
            { value: 'side-by-side', label: t('translation.viewer.sideBySide') },
          ]}
        />
        <LinkButton onClick={controller.restoreSource}>
          {t('translation.controller.restore')}
        </LinkButton>
      </Trailing>
    </>
  );
}

/** The translation bar above a mail's body; it renders nothing while closed. */
export function TranslationController({ controller }: Props) {
  const { t } = useTranslation();
  if (!controller.isOpen) return null;
  return (
    <Bar aria-label={t('translation.controller.title')}>
      <Controls>
        <TranslationControls controller={controller} />
      </Controls>
      <IconButton
        size={28}
        title={t('translation.controller.close')}
        icon={<CloseIcon size={16} />}
        onClick={controller.close}
      />
    </Bar>
  );
}
