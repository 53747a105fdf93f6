import { createMixin } from '../../class/Mixin.ts';
import { Field, type FieldMembers } from '../../form/Field.ts';
import type { Editor } from '../types.ts';

/** Makes an editor a field of a form. Its value is the HTML of the body. */
export const EditorField = createMixin<FieldMembers, Editor>({
  mixinName: 'EditorField',

  members: {
    ...Field.members,

    clear() {
      return this.setContent('');
    },

    setValue(value) {
      return this.execCommand('clearundo').then(() => this.setContent(String(value ?? '')));
    },

    getValue() {
      return this.getContent();
    },
  },
});
