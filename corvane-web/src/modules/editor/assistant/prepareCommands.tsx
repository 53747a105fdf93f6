import { AIWritingLOutlinedIcon, AiIconSvgGradientWrapper, MoreIcon } from 'corvane-component';
import type { TFunction } from 'i18next';
import type { ReactNode } from 'react';
import type { AiPower } from '#web/service/assistant/index.ts';

export interface AssistantCommand {
  label: string;
  key: string;
  icon: ReactNode;
  exec?: () => void;
  children?: AssistantCommand[];
}

const directCommandCount = 4;

/** The command list of the assistant's panel: one command per prompt template of the account. */
export function prepareCommands(
  aiPower: Pick<AiPower, 'composePromptTemplates'> | undefined,
  panelApi: { setPromptTemplate(options: { template: string }): void },
  t: TFunction,
): { label: string; children: AssistantCommand[] }[] {
  const commands = (aiPower?.composePromptTemplates ?? []).map(
    ({ name, template }): AssistantCommand => ({
      label: name,
      key: name,
      exec: () => panelApi.setPromptTemplate({ template }),
      icon: (
        <AiIconSvgGradientWrapper>
          <AIWritingLOutlinedIcon size={16} />
        </AiIconSvgGradientWrapper>
      ),
    }),
  );
  if (commands.length === 0) return [];
  const more = commands.splice(directCommandCount);
  if (more.length > 0) {
    commands.push({
      label: t('misctext.more'),
      key: 'template-more',
      icon: <MoreIcon size={16} />,
      children: more,
    });
  }
  return [{ label: t('ai.panel.commands.mail.command'), children: commands }];
}
