/*
 * Shows a confirm dialog, a password field, choice tiles, small labels, skeletons and data tables.
 * The four buttons share one dialog: each stores its kind, which both opens the dialog and sets
 * its type. The password and the chosen tile are kept here as well, while the tables get their
 * rows in one array along with the page sizes.
 */
import { Database } from 'lucide-react';
import { useState } from 'react';
import {
  AvatarLinesSkeleton,
  Button,
  ClippedText,
  ConfirmDialog,
  DataTable,
  IconLabel,
  LinesSkeleton,
  Loading,
  OptionTile,
  PasswordInput,
  TrendTag,
  UserAvatars,
} from '@/ui/kit';
import { Row, Section } from './Section';

/**
 * The counts jump about instead of rising: 0, 7, 14, then 21 % 20 = 1, so an order by count
 * differs from the order by name. With 42 rows the last page is not full: 5 a page gives eight
 * full pages and one of 2.
 */
const ENTITIES = Array.from({ length: 42 }, (_, at) => ({ name: `엔터티 ${at + 1}`, count: (at * 7) % 20 }));
const USERS = ['김민수', '이서연', '박지훈', '최유진'].map((name) => ({ name }));
const KINDS = ['info', 'success', 'warning', 'danger'] as const;

export function WidgetSamples() {
  // Undefined means closed. Since isOpen is worked out from the kind, there is no second flag to
  // keep in step.
  const [kind, setKind] = useState<(typeof KINDS)[number]>();
  const [password, setPassword] = useState('비밀번호1234');
  // Holds the name of the chosen tile. Each tile compares itself with it, so at most one is
  // active, and a click on the active tile leaves it chosen.
  const [model, setModel] = useState('논리');
  // Passed for cancel, confirm, the extra button and both close callbacks, so each way out does
  // the same. Should two of them fire for one action, the second call changes nothing.
  const close = () => setKind(undefined);
  return (
    <>
      <Section title="ConfirmDialog, PasswordInput">
        <Row>
          {KINDS.map((name) => (
            <Button key={name} onClick={() => setKind(name)}>
              확인 {name}
            </Button>
          ))}
        </Row>
        <ConfirmDialog
          isOpen={kind !== undefined}
          type={kind}
          title="일괄 변경 확인"
          cancelText="취소"
          confirmText="모두 변경"
          confirmButtonColor="blue-600"
          extraButton={{ text: '이것만 변경', color: 'gray-600', onClick: close }}
          onCancel={close}
          onConfirm={close}
          onClose={close}
          onRequestClose={close}
        >
          같은 이름을 쓰는 속성 12개를 함께 바꿀까요?
        </ConfirmDialog>
        <PasswordInput
          aria-label="비밀번호"
          value={password}
          onChange={(event) => setPassword(event.target.value)}
        />
        <div className="grid grid-cols-2 gap-2">
          {['논리', '물리'].map((name) => (
            <OptionTile key={name} active={model === name} onClick={() => setModel(name)}>
              <IconLabel icon={<Database size={16} />}>{name} 모델</IconLabel>
            </OptionTile>
          ))}
        </div>
        <Row>
          <TrendTag value={12} suffix="%" />
          <TrendTag value={-3} suffix="%" />
          <UserAvatars users={USERS} />
          <ClippedText text="고객주문상품배송이력" maxTextCount={9} />
        </Row>
        <LinesSkeleton />
        <AvatarLinesSkeleton />
        <Loading loading />
      </Section>
      <Section title="DataTable">
        <DataTable
          columns={[
            { key: 'name', header: '엔터티' },
            { key: 'count', header: '속성 수' },
          ]}
          data={ENTITIES}
          pageSizes={[5, 10]}
        />
        <DataTable columns={[{ key: 'name', header: '엔터티' }]} data={[]} loading pageSizes={[2]} />
      </Section>
    </>
  );
}
