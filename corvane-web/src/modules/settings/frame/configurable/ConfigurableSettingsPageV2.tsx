import type { BasicError } from 'corvane-err-utils';
import type { ParseKeys } from 'i18next';
import { Fragment, type ReactNode } from 'react';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { SettingsFieldset } from '../controls.tsx';
import { SettingsBlockTitleV2, SettingsDescription } from '../rows.tsx';
import { SettingsPage } from '../SettingsPage.tsx';
import { SettingsSaveBar } from '../SettingsSaveBar.tsx';
import { SettingsLoadError, SettingsLoading } from '../states.tsx';
import type { Field } from './field.tsx';
import { type SettingsFormOptions, useSettingsForm } from './useSettingsForm.ts';

export interface SettingsBlock<Data> {
  key: string;
  titleI18nKey?: ParseKeys;
  fields: readonly Field<Data>[];
}

export interface SettingsPageConfig<Data>
  extends Pick<SettingsFormOptions<Data>, 'afterSubmit' | 'validate'> {
  titleI18nKey: ParseKeys;
  description?: ReactNode;
  blocks: readonly SettingsBlock<Data>[];
}

export interface ConfigurableSettingsPageProps<Data>
  extends Pick<SettingsFormOptions<Data>, 'data' | 'onSave'> {
  config: SettingsPageConfig<Data>;
  header?: ReactNode;
  /** Shown above the fields. */
  notice?: ReactNode;
  /** Why `data` is absent. */
  error?: BasicError;
  reload?: () => unknown;
}

/** A page of declared fields with a save bar. */
export function ConfigurableSettingsPageV2<Data extends object>({
  config: { titleI18nKey, description, blocks, ...hooks },
  data,
  onSave,
  header,
  notice,
  error,
  reload,
}: ConfigurableSettingsPageProps<Data>) {
  const { t } = useTranslation();
  const { current, change, submitting, saveBar } = useSettingsForm({ ...hooks, data, onSave });
  const page = { title: t(titleI18nKey), header };
  if (!current) {
    const state = error ? <SettingsLoadError error={error} reload={reload} /> : <SettingsLoading />;
    return <SettingsPage {...page} content={state} />;
  }

  const content = (
    <SettingsFieldset disabled={submitting}>
      {notice}
      {description && <SettingsDescription>{description}</SettingsDescription>}
      {blocks.map((block) => {
        const shown = block.fields
          .map((bind) => bind(current, submitting, change))
          .filter(({ visible }) => visible);
        return (
          <Fragment key={block.key}>
            {block.titleI18nKey && (
              <SettingsBlockTitleV2>{t(block.titleI18nKey)}</SettingsBlockTitleV2>
            )}
            {shown.map((bound, index) =>
              bound.render(t, bound === shown.at(-1) || Boolean(shown[index + 1]?.isUnlabelled)),
            )}
          </Fragment>
        );
      })}
    </SettingsFieldset>
  );
  return <SettingsPage {...page} content={content} footer={<SettingsSaveBar {...saveBar} />} />;
}
