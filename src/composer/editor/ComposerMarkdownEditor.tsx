/*
 * Wraps an editor that lives outside React in a controlled component. The editor is created once,
 * after the first render, and from then on effects pass it changes of the text, the memory and the
 * look. In the other direction it calls the callbacks of the latest props, which it looks up
 * through a ref. The order of the layout effects matters: props are stored first, then the editor
 * is created, then another memory is opened, and the text is set last.
 */
import { type CSSProperties, type Ref, useEffect, useImperativeHandle, useLayoutEffect, useRef } from 'react';
import {
  type ComposerEditor,
  type ComposerEditorHandle,
  type ComposerEditorHost,
  type ComposerEditorLook,
  createComposerEditor,
  type EditorMemory,
} from './composerEditor';
import './ComposerMarkdownEditor.css';

export interface ComposerMarkdownEditorProps extends ComposerEditorHost {
  ref?: Ref<ComposerEditorHandle>;
  value: string;
  /**
   * The caret and undo history of the text. A new object switches to another text, in the state in which it was left.
   */
  memory?: EditorMemory;
  placeholder?: string;
  ariaLabel: string;
  spellCheck?: boolean;
  /** In pixels. The editor grows with its text from `minHeight` to `maxHeight`, then it scrolls. */
  minHeight: number;
  /**
   * A value below `minHeight` is raised to it: 36 and 20 give 36 for both.
   */
  maxHeight: number;
  /**
   * Only adds a class to the container; the editor itself doesn't know of it.
   */
  expandedForOrderedList?: boolean;
  readOnly?: boolean;
}

/** The message field: plain Markdown text, with lists that continue automatically and references to connected apps. */
export function ComposerMarkdownEditor(props: ComposerMarkdownEditorProps) {
  const { ref, value, memory, minHeight, maxHeight, expandedForOrderedList, onConnectorMentionChange } = props;
  const container = useRef<HTMLDivElement>(null);
  const editor = useRef<ComposerEditor>(null);
  // Lets the editor, which is created once, reach callbacks that change with each render.
  const latest = useRef(props);
  // Must stay above the other layout effects, which run in this order and read the new props from
  // the ref.
  useLayoutEffect(() => {
    latest.current = props;
  });

  useLayoutEffect(() => {
    if (!container.current) return;
    const { current } = latest;
    const created = createComposerEditor(
      container.current,
      current.value,
      current.memory ?? {},
      lookOf(current),
      () => latest.current,
    );
    editor.current = created;
    // Creating the editor is not an update, so its listener reports nothing. A recalled text may
    // already have a mention or references, which the component around it learns here.
    created.reportMention();
    current.onConnectorReferencesChange?.(created.getSubmissionSnapshot().references);
    // Clears the ref first, so that calls through the handle fall back to the props. Destroying
    // the editor stores its state in the memory object, from which a later editor can continue.
    return () => {
      editor.current = null;
      created.destroy();
    };
  }, []);

  // Must run before the text is set. If both change at once, the new text would otherwise be
  // written into the old one and its undo history, and be remembered there. On the first run the
  // memory is already open and nothing happens.
  useLayoutEffect(() => {
    if (memory) editor.current?.open(latest.current.value, memory);
  }, [memory]);
  // Typed text comes back here as the new value; it equals the text of the editor, so nothing is
  // changed.
  useLayoutEffect(() => editor.current?.setText(value), [value]);

  // As JSON, so that the editor is updated only after a real change.
  const look = JSON.stringify(lookOf(props));
  // The first run has no effect, since the editor was created with the same look.
  useEffect(() => editor.current?.setLook(JSON.parse(look)), [look]);

  // A callback that is added or replaced later learns the current mention at once. One that is
  // created anew in each render is called after each render.
  useEffect(() => {
    if (onConnectorMentionChange) editor.current?.reportMention();
  }, [onConnectorMentionChange]);

  // The methods read the ref when they are called, so they also work without an editor: the text
  // then comes from the props, and no app can be inserted.
  useImperativeHandle(ref, () => ({
    focus: () => editor.current?.focus(),
    setSelectionRange: (anchor, head) => editor.current?.setSelectionRange(anchor, head),
    getMarkdown: () => editor.current?.getMarkdown() ?? latest.current.value,
    changeBlock: (change) => editor.current?.changeBlock(change),
    captureSelection: () => editor.current?.captureSelection(),
    insertConnectorReference: (target, mention) => editor.current?.insertConnectorReference(target, mention) ?? false,
    getSubmissionSnapshot: () =>
      editor.current?.getSubmissionSnapshot() ?? { text: latest.current.value, references: [] },
    clearConnectorReferences: () => editor.current?.clearConnectorReferences(),
  }));

  return (
    <div
      ref={container}
      className={[
        'selectable qv-chat-composer-input qv-composer-markdown-editor',
        expandedForOrderedList && 'is-ordered-list-expanded',
      ]
        .filter(Boolean)
        .join(' ')}
      style={
        {
          '--qv-composer-editor-min-height': `${Math.max(0, minHeight)}px`,
          '--qv-composer-editor-max-height': `${Math.max(minHeight, maxHeight)}px`,
        } as CSSProperties
      }
    />
  );
}

/**
 * Fills in the defaults, so that a missing prop and its default give the same JSON.
 */
function lookOf(props: ComposerMarkdownEditorProps): ComposerEditorLook {
  return {
    placeholder: props.placeholder ?? '',
    readOnly: props.readOnly ?? false,
    attributes: attributesOf(props),
  };
}

/**
 * The focus stays in the text while a list is open, so the highlighted row is announced through
 * its id. Without `listed`, the spread adds nothing.
 */
function attributesOf(props: ComposerMarkdownEditorProps): Record<string, string> {
  return {
    'aria-label': props.ariaLabel,
    'aria-multiline': 'true',
    'aria-readonly': String(props.readOnly ?? false),
    autocapitalize: 'sentences',
    autocorrect: 'on',
    spellcheck: String(props.spellCheck ?? true),
    ...(props.listed && {
      'aria-autocomplete': 'list',
      'aria-controls': props.listed.listId,
      'aria-activedescendant': props.listed.rowId,
    }),
  };
}
