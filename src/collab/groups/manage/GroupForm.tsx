/*
 * Draws the fields and buttons for one share group and keeps no state itself: values come in as
 * props, and each input or press goes back through a callback. Whether `newName` is defined
 * decides if the name is typed for a new group or chosen from the existing ones. Two conditions
 * close the controls: a running request, and a group that somebody else manages. The field for the
 * join code appears for courses alone, and what is typed there passes through `joinCodeOf` before
 * the caller gets it.
 */
import { COURSE, GROUP_STATUSES, GROUP_TYPES, joinCodeOf } from '@/collab/groups/codes';
import type { ShareGroup } from '@/core/state/userSlice';
import { Button, FormContainer, FormItem, Input, Radio, Select } from '@/ui/kit';

interface Props {
  groups: ShareGroup[];
  group: ShareGroup | undefined;
  /** Of the group that is being made, if one is. */
  newName: string | undefined;
  status: string;
  type: string;
  /**
   * Shown only when the type is `COURSE` and the group isn't foreign; an empty code changes the
   * button's text from drawing again to drawing one.
   */
  joinCode: string;
  /** Somebody else manages the group. */
  isForeign: boolean;
  /**
   * Changes the save button's text and disables nothing, so `isBusy` has to be true during a save
   * as well.
   */
  isSaving: boolean;
  /** The group is being saved, or something else is being done to it. */
  isBusy: boolean;
  /** What hangs on the group isn't known yet. */
  isLoading: boolean;
  /**
   * Called without a group when the user picks the empty first option.
   */
  onSelect: (group?: ShareGroup) => void;
  onRename: (name: string) => void;
  /**
   * Carries just the field that was changed; the caller merges it with the other one.
   */
  onChoose: (change: { status?: string; type?: string }) => void;
  onJoinCode: (code: string) => void;
  onDraw: () => void;
  onNew: () => void;
  /**
   * Called by the button and by Enter in the field for a new name, so checks on the name belong in
   * the caller.
   */
  onSave: () => void;
  onDelete: () => void;
  onReset: () => void;
}

/** Names a group, and says of what kind it is and how users get into it. */
export function GroupForm(props: Props) {
  const { groups, group, newName, status, type, joinCode, isForeign, isSaving, isBusy, isLoading } = props;
  // An empty string still means a new group whose name hasn't been typed yet, so this must not
  // become a test for truth.
  const isNew = newName !== undefined;
  // The first option stands for no group. Its empty value matches no group's id, so `find` gives
  // `undefined` to `onSelect`.
  const options = [{ value: '', label: '선택하세요' }, ...groups.map(toOption)];
  // Deleting also waits for `isLoading`, since the question about it counts members and
  // assignments that must be known by then. A foreign group can still be left for another one,
  // because the select and the buttons for a new group and a reset depend on `isBusy` alone.
  return (
    <FormContainer layout="horizontal" labelWidth={80} size="sm" className="[&_.form-item]:mb-2">
      <FormItem label="유형">
        <Radio.Group
          aria-label="유형"
          value={type}
          disabled={isForeign || isBusy}
          onChange={(next: string) => props.onChoose({ type: next })}
        >
          {GROUP_TYPES.map(({ code, label }) => (
            <Radio key={code} value={code}>
              {label}
            </Radio>
          ))}
        </Radio.Group>
      </FormItem>
      <FormItem label="상태">
        <Radio.Group
          aria-label="상태"
          value={status}
          disabled={isForeign || isBusy}
          onChange={(next: string) => props.onChoose({ status: next })}
        >
          {GROUP_STATUSES.map(({ code, label }) => (
            <Radio key={code} value={code}>
              {label}
            </Radio>
          ))}
        </Radio.Group>
      </FormItem>
      <FormItem label="그룹명">
        <div className="flex items-center gap-2">
          {isNew ? (
            <Input
              className="grow"
              aria-label="그룹명"
              autoFocus
              value={newName}
              readOnly={isBusy}
              placeholder="새 그룹명 입력"
              onChange={(event) => props.onRename(event.target.value)}
              onEnter={props.onSave}
            />
          ) : (
            <Select
              className="grow"
              aria-label="그룹명"
              options={options}
              value={group ? toOption(group) : options[0]}
              isDisabled={isBusy}
              onChange={(option) =>
                props.onSelect(groups.find(({ mdlrmdlShrgrpId }) => mdlrmdlShrgrpId === option?.value))
              }
            />
          )}
          <Button disabled={isBusy} onClick={props.onNew}>
            신규
          </Button>
          <Button variant="solid" disabled={isBusy || isForeign} onClick={props.onSave}>
            {isSaving ? '저장 중...' : '저장'}
          </Button>
          <Button disabled={isBusy || isLoading || isNew || !group || isForeign} onClick={props.onDelete}>
            삭제
          </Button>
          <Button disabled={isBusy} onClick={props.onReset}>
            초기화
          </Button>
        </div>
      </FormItem>
      <FormItem label="참여방식">
        <div className="flex min-h-8 flex-wrap items-center gap-2">
          <span>
            {isForeign
              ? '관리자만 변경할 수 있습니다.'
              : GROUP_TYPES.find(({ code }) => code === type)?.joining}
          </span>
          {type === COURSE && !isForeign && (
            <>
              <span className="text-gray-300 dark:text-gray-600" aria-hidden>
                |
              </span>
              참여번호
              <Input
                className="w-28"
                aria-label="참여번호"
                inputMode="numeric"
                value={joinCode}
                readOnly={isBusy}
                placeholder="6자리숫자"
                onChange={(event) => props.onJoinCode(joinCodeOf(event.target.value))}
              />
              <Button disabled={isBusy} onClick={props.onDraw}>
                {joinCode ? '재생성' : '자동생성'}
              </Button>
            </>
          )}
        </div>
      </FormItem>
    </FormContainer>
  );
}

/**
 * A group without a name is listed by its id, so it can still be told from others and chosen.
 */
const toOption = ({ mdlrmdlShrgrpId, shrgrpNm }: ShareGroup) => ({
  value: mdlrmdlShrgrpId,
  label: shrgrpNm || mdlrmdlShrgrpId,
});
