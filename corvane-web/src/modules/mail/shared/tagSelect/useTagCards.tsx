import type { ITagNavItem } from 'corvane-core-sdk';
import { VersionMutex } from 'corvane-utils';
import { useEffect, useState } from 'react';
import { useCoreSDK, useShowError } from '#web/hooks/index.ts';
import { useLatest } from '#web/hooks/useLatest.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { handleCreateTagError } from '../handleCreateTagError.ts';
import { CreateTagCard, DeleteTagConfirmCard } from './tagCards.tsx';
import { isMultiple, type MailTagSelectProps } from './tagSelectProps.ts';

type Card = { type: 'create'; name: string } | { type: 'delete'; tag: ITagNavItem };

/** The cards that create and delete a tag. A result that comes after its card is gone is dropped. */
export function useTagCards(props: MailTagSelectProps, onCardClose: () => void) {
  const { t } = useTranslation();
  const { mailSDK } = useCoreSDK();
  const showError = useShowError();
  const [card, setCard] = useState<Card>();
  // Advances whenever a card opens or closes, and when the panel turns to other mail or unmounts.
  const [generation] = useState(() => new VersionMutex());
  const latest = useLatest(props);

  const context = `${props.selectMode?.mode} ${props.selectionKey}`;
  // biome-ignore lint/correctness/useExhaustiveDependencies: a card belongs to one context.
  useEffect(
    () => () => {
      generation.update();
      setCard(undefined);
    },
    [generation, context],
  );

  function showCard(next: Card | undefined) {
    generation.update();
    setCard(next);
  }

  function close() {
    showCard(undefined);
    onCardClose();
  }

  async function createTagAndSelect(fields: { name: string; color: string }): Promise<boolean> {
    const ticket = generation.update();
    const result = await mailSDK.createTag(fields);
    if (ticket.isExpired()) return true;
    if (result.isErr()) {
      const { code, reason } = result.value;
      const message = handleCreateTagError(result.value, t);
      showError({ code, reason, message }, 'mail.tag.create.failed');
      return false;
    }
    const { current } = latest;
    if (isMultiple(current)) current.onSelect([...(current.selectedTagIds ?? []), result.value.id]);
    else current.onSelect(result.value.id);
    close();
    return true;
  }

  async function removeTag(tagId: string): Promise<boolean> {
    const ticket = generation.update();
    const result = await mailSDK.removeTag({ tagId });
    if (result.isErr()) showError(result.value, 'mail.tag.select.delete.failed');
    if (ticket.isExpired()) return true;
    if (result.isOk()) close();
    return result.isOk();
  }

  const cardNode =
    card?.type === 'create' ? (
      <CreateTagCard initialName={card.name} onCancel={close} onConfirm={createTagAndSelect} />
    ) : (
      card && (
        <DeleteTagConfirmCard
          title={t('mail.tag.select.delete.title', { tagName: card.tag.name })}
          onCancel={close}
          onConfirm={() => removeTag(card.tag.id)}
        />
      )
    );
  return { cardNode, showCard };
}
