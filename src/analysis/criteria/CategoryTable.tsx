/*
 * Shows one list of categories as a table and puts a form in place of the row that is being
 * edited. The draft belongs to the caller: the pencil asks for it through `onEdit`, it comes back
 * as `form`, and typing passes through `onFormChange`. Saving goes from the editor, which checks
 * the key, to the table, which hands a whole new list to `onChange` and then closes the form. Only
 * the message about a refused save is kept here.
 */
import { Check, Pencil, Trash2, X } from 'lucide-react';
import { useState } from 'react';
import { Button, ListPart, RecordForm, Table, TextPart } from '@/ui/kit';
import { CATCH_ALL, refusalOf, replaceCategory } from './categoryList';
import type { ClassificationCategory } from './classificationCriteria';

/** A category that is being edited: its list, the key it had at first, and what it has become. */
export interface CategoryForm {
  /**
   * Needed beside the key, because both lists have a category with the key "etc".
   */
  list: 'domain' | 'type';
  /**
   * Stays as it was while `edited.key` changes, so the stored row can still be found. When "log"
   * is renamed to "trace", this is "log" until the save.
   */
  key: string;
  /**
   * Not part of the list until it is saved, so cancelling only has to drop the form.
   */
  edited: ClassificationCategory;
}

interface Props {
  /**
   * Keys must be unique: they find the row to edit, replace or remove, and serve as React keys.
   */
  categories: ClassificationCategory[];
  onChange: (categories: ClassificationCategory[]) => void;
  /**
   * With undefined, or a key that no row has, the table shows plain rows only.
   */
  form: CategoryForm | undefined;
  /**
   * Only asks for the form; the row turns into an editor once the caller passes a matching `form`.
   */
  onEdit: (category: ClassificationCategory) => void;
  onFormChange: (form: CategoryForm | undefined) => void;
}

export function CategoryTable({ categories, onChange, form, onEdit, onFormChange }: Props) {
  // Checks nothing itself: the editor calls this only after `refusalOf` has found no objection.
  const save = ({ key, edited }: CategoryForm) => {
    // The category keeps its place in the list, and spaces around its key are trimmed here, not
    // while typing.
    onChange(replaceCategory(categories, key, edited));
    onFormChange(undefined);
  };
  const remove = (key: string) => {
    onChange(categories.filter((category) => category.key !== key));
    // A draft of another category stays open when this one is removed.
    if (form?.key === key) onFormChange(undefined);
  };
  return (
    <Table compact hoverable={false} className="criteria-categories">
      <Table.THead>
        <Table.Tr>
          <Table.Th>이름</Table.Th>
          <Table.Th>설명</Table.Th>
          <Table.Th>키워드</Table.Th>
          <Table.Th>예시</Table.Th>
          <Table.Th />
        </Table.Tr>
      </Table.THead>
      <Table.TBody>
        {categories.map((category) =>
          form?.key === category.key ? (
            <Table.Tr key={category.key}>
              <Table.Td colSpan={5}>
                <CategoryEditor
                  form={form}
                  categories={categories}
                  onChange={onFormChange}
                  onSave={() => save(form)}
                />
              </Table.Td>
            </Table.Tr>
          ) : (
            <CategoryRow
              key={category.key}
              category={category}
              onEdit={() => onEdit(category)}
              onDelete={() => remove(category.key)}
            />
          ),
        )}
      </Table.TBody>
    </Table>
  );
}

interface RowProps {
  category: ClassificationCategory;
  onEdit: () => void;
  onDelete: () => void;
}

/**
 * The catch-all can be edited but gets no delete button, so the list keeps a class for whatever
 * fits nowhere else.
 */
function CategoryRow({ category, onEdit, onDelete }: RowProps) {
  // Stored categories are cast to their type without a check of their fields, so a list may be
  // missing. The defaults step in for undefined, not for null.
  const { key, name, description, keywords = [], examples = [] } = category;
  return (
    <Table.Tr>
      <Table.Td title={name}>{name}</Table.Td>
      <Table.Td title={description}>{description}</Table.Td>
      <Table.Td title={keywords.join(', ')}>{firstOf(keywords, 3)}</Table.Td>
      <Table.Td title={examples.join(', ')}>{firstOf(examples, 2)}</Table.Td>
      <Table.Td>
        <div className="flex">
          <Button size="xs" variant="plain" title="편집" icon={<Pencil />} onClick={onEdit} />
          {key !== CATCH_ALL && (
            <Button size="xs" variant="plain" title="삭제" icon={<Trash2 />} onClick={onDelete} />
          )}
        </div>
      </Table.Td>
    </Table.Tr>
  );
}

/**
 * Four keywords with a count of 3 give the first three and "..."; exactly three give no dots, and
 * an empty list gives "-". The full list is in the cell's title.
 */
const firstOf = (texts: string[], count: number): string =>
  (texts.slice(0, count).join(', ') || '-') + (texts.length > count ? '...' : '');

interface EditorProps {
  form: CategoryForm;
  categories: ClassificationCategory[];
  /**
   * Undefined means cancel: the draft is dropped and the list stays untouched.
   */
  onChange: (form: CategoryForm | undefined) => void;
  onSave: () => void;
}

/**
 * Its row has the stored key as React key, not the typed one, so the editor and its message
 * outlive a change of the key field.
 */
function CategoryEditor({ form, categories, onChange, onSave }: EditorProps) {
  const [refusal, setRefusal] = useState('');
  const save = () => {
    // Checked on saving only, so a half-typed key raises no message. For the category "log", "
    // code " is refused if "code" exists, while "log " passes, as its own key doesn't count as
    // taken.
    const reason = refusalOf(categories, form.key, form.edited);
    if (reason) setRefusal(reason);
    else onSave();
  };
  return (
    <RecordForm
      value={form.edited}
      onChange={(edited) => {
        // The message was about the former input and may no longer hold after a change.
        setRefusal('');
        // `list` and `key` must survive each change, or the save would no longer find its
        // category.
        onChange({ ...form, edited });
      }}
    >
      <div className="criteria-form">
        <TextPart path="name" label="이름" />
        <TextPart path="key" label="키 (ID)" disabled={form.key === CATCH_ALL} />
        <TextPart path="description" label="설명" />
        <ListPart path="keywords" label="키워드 (콤마 구분)" />
        <ListPart path="examples" label="예시 (콤마 구분)" />
        <footer>
          <span role="alert" className="text-red-600 dark:text-red-400">
            {refusal}
          </span>
          <Button size="xs" icon={<X />} onClick={() => onChange(undefined)}>
            취소
          </Button>
          <Button size="xs" variant="solid" icon={<Check />} onClick={save}>
            저장
          </Button>
        </footer>
      </div>
    </RecordForm>
  );
}
