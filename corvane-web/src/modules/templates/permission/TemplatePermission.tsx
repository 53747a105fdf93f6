/*
 * Lets the user choose who may use a template: everyone, only themselves, or certain people and
 * departments. TemplatePermission first turns the stored ids into a choice with names, and shows a
 * spinner or an error that can be retried until that has worked. PermissionForm then holds the
 * choice, reports each change to the parent, and on saving turns it back into user and department
 * ids for `onSave`.
 */
import { Radio } from 'antd';
import { useRunningFn } from 'corvane-component';
import type { TemplateScope } from 'corvane-core-sdk';
import { useCallback, useState } from 'react';
import { CorVaneButton, CorVaneRadio, ErrorResult, SpinLoading } from '#web/components/index.ts';
import {
  useAsyncResult,
  useSaveLock,
  useShowError,
  useUserAgent,
  useUserSetting,
} from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { listSeparator } from '#web/utils/strings.ts';
import { Footer, Header, type HeaderProps, PageBody } from '../pageParts.tsx';
import { PermissionItemList } from './PermissionItemList.tsx';
import {
  getUids,
  type LoadedScope,
  loadScope,
  type ScopeChoice,
  useQueryUserAndDeptInfo,
} from './scopes.ts';

/**
 * The order of the radio buttons; each value also ends the key of its label, as in
 * `template.permission.owner`.
 */
const shapes = ['everyone', 'owner', 'partial'] as const;

interface TemplatePermissionProps extends Omit<HeaderProps, 'title'> {
  /** Absent for a new template. */
  scope?: TemplateScope;
  /** Overrides the scope, for a user who returns to this page. */
  choice?: ScopeChoice;
  /**
   * Called on each change and not just on saving, so that the parent can pass the latest choice
   * back as `choice` when the page is opened again.
   */
  onChoiceChange?: (choice: ScopeChoice) => void;
  onSave: (scope: TemplateScope) => Promise<unknown>;
}

export function TemplatePermission({
  scope,
  choice,
  onChoiceChange,
  onSave,
  ...header
}: TemplatePermissionProps) {
  const { t } = useTranslation();
  const directory = useQueryUserAndDeptInfo();
  const email = useUserSetting('email') ?? '';
  // The loader stays the same function until one of its inputs changes. `scope` is compared by
  // identity, so a parent that builds a new object on each render would also get a new loader each
  // time.
  const { result, reload } = useAsyncResult(
    useCallback(() => loadScope(directory, scope, email), [directory, scope, email]),
  );
  // The form is mounted only after loading has succeeded, because it takes `loaded` as its initial
  // state and doesn't follow later changes of it.
  return (
    <>
      <Header {...header} title={t('template.permission.title')} />
      {result?.isOk() ? (
        <PermissionForm
          loaded={result.value}
          email={email}
          choice={choice}
          onChoiceChange={onChoiceChange}
          onSave={onSave}
          onCancel={header.onBack ?? header.onClose}
        />
      ) : (
        <PageBody>
          {result?.isErr() ? (
            <ErrorResult errorCode={result.value.code} reload={reload} />
          ) : (
            <SpinLoading />
          )}
        </PageBody>
      )}
    </>
  );
}

interface PermissionFormProps
  extends Pick<TemplatePermissionProps, 'choice' | 'onChoiceChange' | 'onSave'> {
  /**
   * Supplies the first choice when the parent has none, and the root department's id for saving as
   * everyone.
   */
  loaded: LoadedScope;
  email: string;
  onCancel: () => void;
}

function PermissionForm(props: PermissionFormProps) {
  const { loaded, email, onSave } = props;
  const { t } = useTranslation();
  const { message } = useUserAgent();
  const showError = useShowError();
  const directory = useQueryUserAndDeptInfo();
  const currentUser = {
    type: 'person',
    email,
    name: useUserSetting('displayName') ?? email,
  } as const;
  // A choice from an earlier visit wins over the stored scope.
  const [choice, setChoice] = useState<ScopeChoice>(props.choice ?? loaded);
  const { shape, items } = choice;

  // Merges the changes, so the items survive a change of shape: going from partial with Finance to
  // owner and back shows Finance again.
  function choose(changes: Partial<ScopeChoice>) {
    const next = { ...choice, ...changes };
    setChoice(next);
    props.onChoiceChange?.(next);
  }

  const [isSaving, save] = useRunningFn(async () => {
    // Everyone is stored as the root department alone, which `getScopeShape` reads back as
    // `everyone`. No user lookup is needed for it.
    if (shape === 'everyone') return onSave({ uids: [], deptIds: [loaded.rootId] });
    // The current user is always part of a narrower scope. Items left in the state count only for
    // `partial`; a partial choice without items therefore saves the user's uid alone and comes
    // back as `owner`.
    const chosen = [currentUser, ...(shape === 'partial' ? items : [])];
    const emails = chosen.flatMap((item) => (item.type === 'person' ? item.email : []));
    const people = await getUids(directory, emails);
    if (people.isErr()) return showError(people.value, 'misctext.save.failed');
    const { uids, unknownEmails } = people.value;
    // One unknown address stops the whole save, as a scope can't hold a person without a uid. The
    // message names all such addresses, and the choice stays as it is.
    if (unknownEmails.length > 0) {
      const text = t('template.permission.unknown', {
        emails: unknownEmails.join(listSeparator()),
      });
      return void message.error(text);
    }
    const deptIds = chosen.flatMap((item) => (item.type === 'department' ? item.id : []));
    return onSave({ uids, deptIds });
  });
  // Locks the fields during the save: the request carries the choice from the moment of the click,
  // so a later change would be shown but not stored.
  const fieldsRef = useSaveLock(isSaving);

  return (
    <>
      <PageBody ref={fieldsRef} style={{ gap: 12, maxWidth: 608, padding: '20px 24px' }}>
        <Radio.Group
          name="template-scope"
          aria-label={t('template.permission.title')}
          style={{ display: 'grid', gap: 12 }}
          value={shape}
          onChange={({ target }) => choose({ shape: target.value })}
        >
          {shapes.map((each) => (
            <CorVaneRadio key={each} value={each} autoFocus={each === shape}>
              {t(`template.permission.${each}`)}
            </CorVaneRadio>
          ))}
        </Radio.Group>
        {shape === 'partial' && (
          <PageBody style={{ gap: 12, paddingLeft: 24 }}>
            <PermissionItemList
              currentUser={currentUser}
              items={items}
              onChange={(changed) => choose({ items: changed })}
            />
          </PageBody>
        )}
      </PageBody>
      <Footer>
        <CorVaneButton onClick={props.onCancel}>{t('template.back')}</CorVaneButton>
        <CorVaneButton type="primary" loading={isSaving} onClick={save}>
          {t('misctext.save')}
        </CorVaneButton>
      </Footer>
    </>
  );
}
