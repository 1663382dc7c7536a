/*
 * Lists the data types of one domain group for choosing, under a first row that registers another
 * one. The choice belongs to the parent and comes back as selected, while the row for a new type
 * keeps its own input and status. After a registration the standard is loaded again, and the new
 * type can be chosen once the parent passes it in with the list.
 */
import { useState } from 'react';
import { fetchStandardInfotype, PUBLIC_STANDARD, saveInfotype } from '@/account/client/dictionary';
import type { Infotype } from '@/core/state/commonState';
import { useAppSelector } from '@/core/state/store';
import { logError } from '@/core/support/logging';
import { Button, Checkbox, Input, Select, Table } from '@/ui/kit';
import { infotypeText } from './convertNames';
import { buildInfotypeName } from './wordRows';

/**
 * Stands in the order of the cells below, both in the list and in the row for a new type. Its
 * length also sets the span of the row that tells of an empty list.
 */
const COLUMNS = ['도메인그룹', '인포타입명', '데이터타입', '길이', '정밀도', '선택여부'];
const DATA_TYPES = ['VARCHAR', 'NUMBER', 'DATE'].map((value) => ({ value, label: value }));

interface Props {
  group: string;
  /** The data types of the domain group. */
  infotypes: Infotype[];
  /**
   * Has to be an object out of infotypes, as the checkbox compares by identity. An equal copy
   * would leave every box unticked.
   */
  selected: Infotype | undefined;
  /**
   * Also called when the ticked box is clicked, with the same type: a choice can be replaced here
   * but not taken back.
   */
  onSelect: (infotype: Infotype) => void;
}

/** The data types that are usual in a domain group: one can be chosen, and another one registered. */
export function InfotypeTable({ group, infotypes, selected, onSelect }: Props) {
  // The key on NewInfotype ties its state to the group. When the last word of the name changes the
  // group, input, status and registered type start afresh instead of showing under the wrong
  // group.
  return (
    <div className="conversion-table">
      <Table compact aria-label="인포타입">
        <Table.THead>
          <Table.Tr>
            {COLUMNS.map((name) => (
              <Table.Th key={name}>{name}</Table.Th>
            ))}
          </Table.Tr>
        </Table.THead>
        <Table.TBody>
          <NewInfotype key={group} group={group} infotypes={infotypes} />
          {infotypes.map((infotype) => (
            <Table.Tr key={infotype.inftpNm}>
              <Table.Td>{infotype.dmnGrpNm}</Table.Td>
              <Table.Td>{infotype.inftpNm}</Table.Td>
              <Table.Td>{infotype.datpNm}</Table.Td>
              <Table.Td>{infotype.datpLen}</Table.Td>
              <Table.Td>{infotype.dataPrisLen}</Table.Td>
              <Table.Td>
                <Checkbox
                  aria-label={`${infotype.inftpNm} 선택`}
                  checked={infotype === selected}
                  onChange={() => onSelect(infotype)}
                />
              </Table.Td>
            </Table.Tr>
          ))}
          {infotypes.length === 0 && (
            <Table.Tr>
              <Table.Td colSpan={COLUMNS.length}>매칭되는 인포타입이 없습니다.</Table.Td>
            </Table.Tr>
          )}
        </Table.TBody>
      </Table>
    </div>
  );
}

/**
 * Length and precision are texts, as the inputs deliver them, and an empty one means that none is
 * given. The data type has to be one of DATA_TYPES, or the select would show no value.
 */
const EMPTY = { dataType: 'VARCHAR', length: '', precision: '' };

/**
 * Goes through entering, sending and registered. A failure leads back to entering with the next
 * edit, while a registered type stays until the group changes.
 */
function NewInfotype({ group, infotypes }: Pick<Props, 'group' | 'infotypes'>) {
  const userId = useAppSelector(({ auth }) => auth.user.userId);
  const [input, setInput] = useState(EMPTY);
  const [status, setStatus] = useState<'' | '등록 중' | '등록' | '등록실패'>('');
  // Holds what was sent, so that the row can show it without its inputs.
  const [registered, setRegistered] = useState<Infotype>();
  // Follows each edit, so the user sees the name before registering: the group 번호 with VARCHAR and
  // length 30 gives 번호V30.
  const name = buildInfotypeName(group, input);
  // Compares within the list of this group alone. A taken name blocks the button and turns its
  // label into 중복.
  const isTaken = infotypes.some(({ inftpNm }) => inftpNm === name);
  // Only VARCHAR needs a length; NUMBER and DATE may go without one. Without a group there is
  // nothing to register the type in.
  const isUnfinished = !group || (input.dataType === 'VARCHAR' && !input.length);

  const edit = (fields: Partial<typeof EMPTY>) => {
    setInput({ ...input, ...fields });
    // The status tells of the type as it was before this edit.
    setStatus('');
  };
  const register = async () => {
    // Put together before the wait, so that the type sent and the type shown afterwards are the
    // same object.
    const infotype = {
      dmnGrpNm: group,
      inftpNm: name,
      datpNm: input.dataType,
      datpLen: input.length,
      dataPrisLen: input.precision,
    };
    setStatus('등록 중');
    try {
      const reply = await saveInfotype({ ...infotype, usrid: userId, 표준명: PUBLIC_STANDARD });
      // A reply without success leaves the input as it is. The status takes the place of the
      // button until the next edit clears it.
      if (reply.status !== 'success') return setStatus('등록실패');
      // Set only after the server has agreed, since from here on the row can't be edited. The
      // reload comes last and isn't waited for.
      setRegistered(infotype);
      setStatus('등록');
      void fetchStandardInfotype();
    } catch (error) {
      logError('Failed to register infotype:', error);
      setStatus('등록실패');
    }
  };

  // Stands after all hooks, as React needs them called in the same order on each render.
  if (registered) {
    return (
      <Table.Tr>
        <Table.Td>{group}</Table.Td>
        <Table.Td>{registered.inftpNm}</Table.Td>
        <Table.Td>{infotypeText(registered)}</Table.Td>
        <Table.Td>{registered.datpLen}</Table.Td>
        <Table.Td>{registered.dataPrisLen}</Table.Td>
        <Table.Td>{status}</Table.Td>
      </Table.Tr>
    );
  }
  // Select and inputs are locked while the request runs, as an edit would clear the status and
  // offer the button a second time.
  const isSending = status === '등록 중';
  return (
    <Table.Tr>
      <Table.Td>{group}</Table.Td>
      <Table.Td>{name}</Table.Td>
      <Table.Td>
        <Select
          size="xs"
          className="min-w-28"
          aria-label="새 인포타입 데이터타입"
          isSearchable={false}
          disabled={isSending}
          options={DATA_TYPES}
          value={DATA_TYPES.find(({ value }) => value === input.dataType)}
          onChange={(option) => option && edit({ dataType: option.value })}
        />
      </Table.Td>
      {(['length', 'precision'] as const).map((field) => (
        <Table.Td key={field}>
          <Input
            size="xs"
            type="number"
            min={0}
            aria-label={`새 인포타입 ${field === 'length' ? '길이' : '정밀도'}`}
            disabled={isSending}
            value={input[field]}
            onChange={({ target }) => edit({ [field]: target.value })}
          />
        </Table.Td>
      ))}
      <Table.Td>
        {status === '등록실패' ? (
          status
        ) : (
          <Button size="xs" disabled={isTaken || isUnfinished} loading={isSending} onClick={register}>
            {isTaken ? '중복' : '등록가능'}
          </Button>
        )}
      </Table.Td>
    </Table.Tr>
  );
}
