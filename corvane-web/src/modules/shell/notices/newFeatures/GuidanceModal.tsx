import { focusRingCss, IconButton, RightArrowIcon, resetNativeButtonCss } from 'corvane-component';
import { useEffect, useRef, useState } from 'react';
import { keyframes, styled } from 'styled-components';
import { CorVaneModal } from '#web/components/index.ts';
import type { GuidanceFeature } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';

const periodMs = 6000;

const Columns = styled.div`
  display: grid;
  grid-template-columns: 280px 1fr;
  gap: 24px;
  align-items: start;
`;

const Feature = styled.button`
  ${resetNativeButtonCss}
  ${focusRingCss}
  display: grid;
  gap: 4px;
  width: 100%;
  padding: 8px 12px;
  border-radius: ${({ theme }) => theme.radiusPrimary};
  text-align: start;

  &[aria-current='true'] {
    padding-block: 20px;
    background: ${({ theme }) => theme.colorOverlayHover};
  }
`;

const fill = keyframes`
  from { background-size: 0 100%; }
`;

const Progress = styled.span`
  height: 2px;
  background: ${({ theme }) => theme.colorLineLight} 0 / 100% 100% no-repeat;

  [aria-current='true'] > & {
    background-image: linear-gradient(${({ theme }) => theme.colorLinkPrimary} 0 0);
    animation: ${fill} ${periodMs}ms linear;
  }
`;

const Stage = styled.div`
  display: grid;
  place-items: center;

  > * {
    z-index: 0;
    grid-area: 1 / 1;
  }

  video {
    width: 100%;
    aspect-ratio: 16 / 10;
    border-radius: ${({ theme }) => theme.radiusPrimary};
    background: ${({ theme }) => theme.colorBackgroundLayout};
  }
`;

export function GuidanceModal({
  title,
  desc,
  action,
  features,
  onCancel,
}: {
  title: string;
  desc: string;
  action: { text: string; onClick: () => void };
  features: readonly GuidanceFeature[];
  onCancel: () => void;
}) {
  const { t } = useTranslation();
  const [active, setActive] = useState(0);
  const [isRotating, setIsRotating] = useState(true);
  const video = useRef<HTMLVideoElement>(null);

  useEffect(() => {
    if (!isRotating) return;
    const timer = setInterval(() => setActive((index) => (index + 1) % features.length), periodMs);
    return () => clearInterval(timer);
  }, [isRotating, features.length]);

  function choose(index: number) {
    setIsRotating(false);
    if (index !== active) setActive(index);
    else video.current?.play().catch((error) => console.error('play video error: ', error));
  }

  return (
    <CorVaneModal
      open
      size="L"
      titleOption={{ title, closable: true }}
      okText={action.text}
      cancelButtonProps={{ style: { display: 'none' } }}
      onOk={action.onClick}
      onCancel={onCancel}
    >
      <p>{desc}</p>
      <Columns>
        <div>
          {features.map((feature, index) => (
            <Feature
              key={feature.title}
              type="button"
              aria-current={index === active}
              onClick={() => choose(index)}
            >
              <strong>{feature.title}</strong>
              <span>{feature.desc}</span>
              {isRotating && <Progress />}
            </Feature>
          ))}
        </div>
        <Stage>
          <video ref={video} muted src={features[active]?.videoUrl} />
          {isRotating && (
            <IconButton
              size={48}
              title={t('global.guidance.play')}
              icon={<RightArrowIcon size={24} />}
              onClick={() => choose(active)}
            />
          )}
        </Stage>
      </Columns>
    </CorVaneModal>
  );
}
