import type { SseRequest } from 'corvane-component';
import { useMemo } from 'react';
import { useConfirmAi } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import type { AiPower } from '#web/service/assistant/index.ts';
import { createStreamHeaders, type StreamAccount } from '#web/service/eventStream/index.ts';
import { requireConsent } from '../streams/requireConsent.ts';
import { createAiPower } from './createAiPower.ts';

export interface AiPowerProps extends StreamAccount {
  logger?: SseRequest<unknown>['logger'];
  /** The service's API origin. */
  apiHostPrefix: string;
  /** Names the reply options by what they write, instead of by a verb. */
  useV2ReplyTitle?: boolean;
}

const silentLogger = {};

/** What the assistant can write at a service. No request is sent without the user's consent. */
export function useCorvaneAiPower({
  logger = silentLogger,
  apiHostPrefix,
  accessTokenManager,
  getAcceptLanguage,
  useV2ReplyTitle = false,
}: AiPowerProps): AiPower {
  const { t } = useTranslation();
  const confirmAi = useConfirmAi();
  return useMemo(() => {
    const getHeaders = requireConsent(
      confirmAi,
      createStreamHeaders({ accessTokenManager, getAcceptLanguage }),
    );
    return createAiPower({ apiHostPrefix, getHeaders, logger }, { t, useV2ReplyTitle });
  }, [logger, apiHostPrefix, accessTokenManager, getAcceptLanguage, useV2ReplyTitle, confirmAi, t]);
}
