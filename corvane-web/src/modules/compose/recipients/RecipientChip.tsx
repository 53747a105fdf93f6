import { isValidRecipientAddress } from 'corvane-spec';
import type { MailBoxDisplayItem } from 'corvane-utils';
import {
  createContext,
  memo,
  type ReactNode,
  use,
  useLayoutEffect,
  useMemo,
  useRef,
  useState,
  useSyncExternalStore,
} from 'react';
import { flushSync } from 'react-dom';
import { styled } from 'styled-components';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { ControlledPeopleInfoCardMenu } from '#web/modules/people/index.ts';
import { isShallowEqual } from '#web/utils/isShallowEqual.ts';
import {
  DoNotShowWhenDraggingOverTooltip,
  RecipientStatusDescription,
} from './chipDecorations.tsx';
import { ExpandMailGroupPrefix } from './groups/ExpandMailGroupPrefix.tsx';

export interface RecipientStatus {
  message: string;
  /** Asks the user to edit the entry; shown in place of the message. */
  editHint?: string;
}

interface ChipState {
  statusMessage?: string;
  editHint?: string;
  isExternal?: boolean;
  isChecking?: boolean;
  isTooltipDisabled?: boolean;
  group?: 'idle' | 'expanding';
}

/** Never changes, since that would render a thousand chips. Each follows only its own state. */
interface ChipStates {
  read: (address: string) => ChipState;
  subscribe: (onChange: () => void) => () => void;
  onExpand: (address: string) => void;
}

export const ChipContext = createContext<ChipStates>({
  read: () => ({}),
  subscribe: () => () => undefined,
  onExpand: () => undefined,
});

/** The value of `ChipContext`. The chips read their states anew after every render of the caller. */
export function useChipStates(
  read: ChipStates['read'],
  onExpand: ChipStates['onExpand'],
): ChipStates {
  const latest = useRef({ read, onExpand });
  const [{ listeners, states }] = useState(() => {
    const listeners = new Set<() => void>();
    const states: ChipStates = {
      read: (address) => latest.current.read(address),
      onExpand: (address) => latest.current.onExpand(address),
      subscribe(onChange) {
        listeners.add(onChange);
        return () => listeners.delete(onChange);
      },
    };
    return { listeners, states };
  });
  useLayoutEffect(() => {
    latest.current = { read, onExpand };
    for (const onChange of listeners) onChange();
  });
  return states;
}

const ChipContent = styled.span`
  display: flex;
  align-items: center;
  min-width: 0;

  > span {
    overflow: hidden;
    text-overflow: ellipsis;
  }

  &[data-tone='external'] {
    color: ${({ theme }) => theme.colorTextWarn};
  }

  &[data-tone='error'] {
    color: ${({ theme }) => theme.colorTextError};
  }

  &[data-tone='checking'] {
    color: ${({ theme }) => theme.colorTextTertiary};
  }
`;

type ChipProps = MailBoxDisplayItem & { children: ReactNode };

function RecipientChip(props: ChipProps) {
  const { read, subscribe, onExpand } = use(ChipContext);
  const { addr } = props;
  const getState = useMemo(() => {
    let last = read(addr);
    return () => {
      const next = read(addr);
      if (!isShallowEqual(next, last)) last = next;
      return last;
    };
  }, [read, addr]);
  const state = useSyncExternalStore(subscribe, getState);
  return <Chip {...props} {...state} onExpand={state.group && (() => onExpand(addr))} />;
}

export const renderRecipientChip = (item: MailBoxDisplayItem, children: ReactNode) => (
  <RecipientChip {...item}>{children}</RecipientChip>
);

function getTone({ isChecking, statusMessage, isExternal }: ChipState) {
  if (isChecking) return 'checking';
  if (statusMessage) return 'error';
  return isExternal ? 'external' : undefined;
}

const Chip = memo(function Chip(props: ChipProps & ChipState & { onExpand?: () => void }) {
  const { addr, statusMessage, editHint, children, group, onExpand } = props;
  // A field can hold a thousand chips, so the tooltip and the card mount only on first hover.
  const [wasHovered, setWasHovered] = useState(false);
  const content =
    statusMessage && !editHint ? (
      <RecipientStatusDescription addr={addr} message={statusMessage}>
        {children}
      </RecipientStatusDescription>
    ) : (
      children
    );
  return (
    <ChipContent
      data-tone={getTone(props)}
      onPointerOver={() => wasHovered || flushSync(() => setWasHovered(true))}
    >
      {onExpand && <ExpandMailGroupPrefix loading={group === 'expanding'} onExpand={onExpand} />}
      {wasHovered ? <ChipPopups {...props}>{content}</ChipPopups> : content}
    </ChipContent>
  );
});

function ChipPopups(props: ChipProps & ChipState) {
  const { addr, name, editHint, statusMessage, isExternal, isTooltipDisabled, children } = props;
  const { t } = useTranslation();
  const [isCardOpen, setIsCardOpen] = useState(false);

  function getTitle() {
    if (statusMessage) return editHint ?? statusMessage;
    if (isExternal) {
      return (
        <>
          {addr} <div>{t('contact.warning.external')}</div>
        </>
      );
    }
    return isValidRecipientAddress(addr) ? addr : t('compose.error.recipient.format');
  }

  return (
    <ControlledPeopleInfoCardMenu
      address={addr}
      displayName={name}
      placement="bottomLeft"
      visible={isCardOpen}
      onVisibleChange={setIsCardOpen}
    >
      <DoNotShowWhenDraggingOverTooltip
        key={addr}
        title={getTitle()}
        disabled={isTooltipDisabled || isCardOpen}
      >
        {children}
      </DoNotShowWhenDraggingOverTooltip>
    </ControlledPeopleInfoCardMenu>
  );
}
