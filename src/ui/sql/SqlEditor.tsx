/*
 * Wraps a CodeMirror view in a React component and keeps its text in step with `value`. Typing
 * goes from the update listener into `shown` and on to the newest `onChange`. A new `value` goes
 * from the second effect into the view, marked with `isGiven` so that the listener doesn't report
 * it back to the owner.
 */
import { defaultKeymap, history, historyKeymap } from '@codemirror/commands';
import { sql } from '@codemirror/lang-sql';
import { syntaxHighlighting } from '@codemirror/language';
import { Annotation, EditorState } from '@codemirror/state';
import {
  drawSelection,
  EditorView,
  keymap,
  lineNumbers,
  placeholder as showPlaceholder,
} from '@codemirror/view';
import { classHighlighter } from '@lezer/highlight';
import { useEffect, useRef } from 'react';
import { classNames } from '@/ui/kit';
import './sqlEditor.css';

interface Props {
  label: string;
  value: string;
  /** Without it the text can only be read. */
  onChange?: (value: string) => void;
  placeholder?: string;
  className?: string;
}

/** Marks a change that came from outside and not from typing. */
const isGiven = Annotation.define<boolean>();

/** SQL in colours, however long: only the lines in view are drawn. */
export default function SqlEditor({ label, value, onChange, placeholder = '', className }: Props) {
  const frame = useRef<HTMLDivElement>(null);
  const editor = useRef<EditorView>(null);
  // The listener lives as long as its editor, so it reads the handler through this ref: a new
  // `onChange` function needs no new editor.
  const latest = useRef(onChange);
  latest.current = onChange;
  /** The text in the editor, which takes a moment to give a long one. */
  const shown = useRef(value);
  const isReadOnly = !onChange;

  // Another label, placeholder or read-only state builds a new editor. It starts from `shown`, so
  // typed text survives, but the undo history and the cursor start afresh.
  useEffect(() => {
    if (!frame.current) return;
    const view = new EditorView({
      parent: frame.current,
      doc: shown.current,
      extensions: [
        lineNumbers(),
        drawSelection(),
        history(),
        keymap.of([...defaultKeymap, ...historyKeymap]),
        sql(),
        syntaxHighlighting(classHighlighter),
        showPlaceholder(placeholder),
        EditorState.readOnly.of(isReadOnly),
        EditorView.contentAttributes.of({ 'aria-label': label, spellcheck: 'false' }),
        EditorView.updateListener.of(({ docChanged, transactions, state }) => {
          if (!docChanged || transactions.some((transaction) => transaction.annotation(isGiven))) return;
          shown.current = state.doc.toString();
          latest.current?.(shown.current);
        }),
      ],
    });
    editor.current = view;
    return () => view.destroy();
  }, [label, placeholder, isReadOnly]);

  useEffect(() => {
    const view = editor.current;
    // When the user types "a" and the owner passes "a" back, it equals `shown`: the document isn't
    // replaced and the cursor stays put.
    if (!view || shown.current === value) return;
    shown.current = value;
    view.dispatch({
      changes: { from: 0, to: view.state.doc.length, insert: value },
      annotations: isGiven.of(true),
    });
  }, [value]);

  return <div ref={frame} className={classNames('sql-editor', className)} />;
}
