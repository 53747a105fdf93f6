import { CorVaneSubMenu } from 'corvane-component';
import type { ComponentProps } from 'react';
import { keepKeysForPanel } from '#web/components/index.ts';

/** A menu entry that opens a picker, whose search field gets all that is typed from the click on. */
export const PickerSubMenu = (props: ComponentProps<typeof CorVaneSubMenu>) => (
  <CorVaneSubMenu {...props} onTitleClick={keepKeysForPanel} />
);
