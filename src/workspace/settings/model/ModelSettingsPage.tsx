/*
 * Draws one page of model settings from its schema and keeps the edits local until the form is
 * submitted. What is shown is either the edited copy or the stored settings as shownValues
 * prepares them. An edit is tied to the exact settings object it began from, so it lapses once the
 * store holds another one. The submit hands the edited copy, or an empty object, to
 * storeModelConfig.
 */
import { useState } from 'react';
import { tellUser } from '@/core/bus/tellUser';
import { activeModel, useAppSelector } from '@/core/state/store';
import { setAt } from '@/core/support/nested';
import { storeModelConfig } from '@/editing/models';
import { Alert, Button, Checkbox } from '@/ui/kit';
import { SettingsFieldView } from './SettingsFieldView';
import { MODEL_SETTINGS, type SettingsValues, shownValues } from './settingsSchema';

/** One page of the settings that travel with the model. Nothing reaches the model before "적용". */
export default function ModelSettingsPage({ name }: { name: keyof typeof MODEL_SETTINGS }) {
  const schema = MODEL_SETTINGS[name];
  const stored = useAppSelector((state) => state.base.common.modelInfo.modelConfig);
  const modelKey = useAppSelector((state) => state.base.common.modelInfo.key);
  // `of` is compared by identity, not by content, with the settings now in the store. Undefined
  // means that nothing was edited or that the edits were reset.
  const [edited, setEdited] = useState<{ of: SettingsValues; values: SettingsValues }>();
  const [hasDescriptions, setHasDescriptions] = useState(true);
  const [hasHelp, setHasHelp] = useState(true);
  // Settings that were stored meanwhile take the place of what was begun.
  const current = edited?.of === stored ? edited.values : undefined;
  const shown = current ?? shownValues(schema.fields, stored);

  // The path is a field key or a group and its member, such as "dbSettings.dbName".
  const change = (path: string, value: unknown) => {
    // Read from the store at the time of the call, because a dictionary field may call a function
    // from an earlier render, whose modelKey and stored are out of date.
    const now = activeModel();
    if (now.key !== modelKey || now.modelConfig !== stored) {
      // Only a chosen file comes this late: it took a moment to read.
      return tellUser(
        '그 사이 다른 모델이 표시되었거나 설정이 바뀌어, 고른 파일을 반영하지 않았습니다.',
        'warning',
      );
    }
    // The first edit starts from all shown values, so a single choice makes the whole page part of
    // what gets stored. Later edits build on `before`, so two changes made before the next render
    // both count.
    setEdited((before) => ({
      of: stored,
      values: setAt(before?.of === stored ? before.values : shown, path, value),
    }));
  };

  return (
    <form
      className="flex h-full flex-col"
      onSubmit={(event) => {
        // Keeps the browser from sending the form and reloading the page.
        event.preventDefault();
        // Without an edit the empty object adds none of the defaults that the page merely shows.
        storeModelConfig(current ?? {}, '설정이 성공적으로 적용되었습니다.');
      }}
    >
      <header className="flex flex-wrap items-center gap-x-4 gap-y-2">
        <h4 className="grow">{schema.title}</h4>
        <Checkbox checked={hasDescriptions} onChange={setHasDescriptions}>
          설명 보기
        </Checkbox>
        <Checkbox checked={hasHelp} onChange={setHasHelp}>
          도움말 보기
        </Checkbox>
        <div className="flex gap-2">
          <Button size="sm" onClick={() => setEdited(undefined)}>
            초기화
          </Button>
          <Button size="sm" variant="solid" type="submit">
            적용
          </Button>
        </div>
      </header>
      <p className="mt-2 border-b border-gray-200 pb-4 text-quiet dark:border-gray-600">
        {schema.introduction}
      </p>
      <div className="-mx-1 min-h-0 flex-1 overflow-y-auto px-1 pb-2">
        {schema.notice && (
          <Alert type="info" showIcon className="mt-4">
            {schema.notice}
          </Alert>
        )}
        {schema.fields.map((field) => (
          <SettingsFieldView
            key={field.key}
            context={{ shown, hasDescriptions, hasHelp }}
            field={field}
            value={shown[field.key]}
            disabled={false}
            onChange={(value, member) => change(member ? `${field.key}.${member}` : field.key, value)}
          />
        ))}
      </div>
    </form>
  );
}
