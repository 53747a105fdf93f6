import type { Ref } from 'react';

/** A hidden file field; the caller opens its chooser with `click()`. */
export function ImageFileInput(props: {
  ref: Ref<HTMLInputElement>;
  multiple?: boolean;
  onFiles: (files: File[]) => void;
}) {
  return (
    <input
      ref={props.ref}
      hidden
      type="file"
      accept="image/*"
      multiple={props.multiple}
      onChange={({ target }) => {
        const files = [...(target.files ?? [])];
        // Otherwise choosing the same file again would not be a change.
        target.value = '';
        if (files.length > 0) props.onFiles(files);
      }}
    />
  );
}
