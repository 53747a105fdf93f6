/*
 * Builds a row with a cancel button and then a confirm button, each merged from what the caller
 * passes and a default. The click handlers come from `ModalActionsContext` and the labels from the
 * configured locale. A merged button runs the context's handler before the caller's own `onClick`.
 */
import {
  type ComponentProps,
  createContext,
  createElement,
  isValidElement,
  type ReactNode,
  useContext,
} from 'react';
import { styled } from 'styled-components';
import { Button, type ButtonProps } from '../components/Button.tsx';
import { mergeViewNode } from '../elements/mergeViewNode.ts';
import { mergeRestProps } from '../props/mergeProps.ts';
import { useButtonLabels } from './texts.ts';

interface ModalActions {
  onConfirm?: () => void;
  onCancel?: () => void;
}

/**
 * Without a provider both actions are missing, and a default button's click does nothing.
 */
export const ModalActionsContext = createContext<ModalActions>({});

const Row = styled.div`
  display: flex;
  flex: none;
  flex-wrap: wrap;
  justify-content: end;
  gap: 8px;
  padding: 12px 24px 20px;
`;

/** Fills in the label and the handler that a caller's button doesn't have. */
function completeButton(given: ReactNode, defaults: ButtonProps): ReactNode {
  // An element of another type, such as a plain `button`, gets a default of that same type, since
  // `mergeViewNode` merges only where types are equal. `variant` is left out for it.
  const isOther = isValidElement(given) && given.type !== Button;
  const { variant: _variant, ...plain } = defaults;
  const defaultButton = isOther ? createElement(given.type, plain) : <Button {...defaults} />;
  return mergeViewNode(given, defaultButton);
}

/** The buttons of a `Modal`. Null leaves one out. */
export function ModalFooter({
  confirm,
  cancel,
  ...rest
}: { confirm?: ReactNode; cancel?: ReactNode } & ComponentProps<'div'>) {
  const { onConfirm, onCancel } = useContext(ModalActionsContext);
  const labels = useButtonLabels();
  return (
    <Row {...mergeRestProps(rest, 'vlx-modal-footer')}>
      {completeButton(cancel, { children: labels.cancel, onClick: () => onCancel?.() })}
      {completeButton(confirm, {
        children: labels.confirm,
        variant: 'primary',
        onClick: () => onConfirm?.(),
      })}
    </Row>
  );
}
