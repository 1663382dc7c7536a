/*
 * Opens dialogs, drawers, a floating panel and a floating box from a row of buttons. All surfaces
 * but the box are kept as a stack of names: opening adds a name at the end, closing takes the last
 * one off, and a surface is open while its name is in the stack. That lets a dialog open over the
 * panel or over another dialog and be closed first. The box has its own state, which holds its
 * position.
 */
import { useState } from 'react';
import { Button, CloseButton, Dialog, Drawer, FloatingBox, FloatingPanel, Input } from '@/ui/kit';
import { Row, Section } from './Section';

/**
 * Each entry is a drawer's side, its key and its name in the stack, so it must not equal 'dialog',
 * 'second' or 'panel'.
 */
const PLACEMENTS = ['left', 'right', 'top', 'bottom'] as const;

export function SurfaceSamples() {
  const [open, setOpen] = useState<string[]>([]);
  // Edited in the first dialog and quoted in the question of the second, so the question shows the
  // name as just typed. Closing doesn't reset it.
  const [name, setName] = useState('고객');
  // Undefined means that there is no box. A click stores the pointer's place in the viewport, and
  // the box's onClose clears it.
  const [place, setPlace] = useState<{ x: number; y: number }>();
  // Works from the list of the current render, as close does, so two calls in one handler would
  // not add up.
  const show = (surface: string) => setOpen([...open, surface]);
  // Removes the newest name, whichever surface asked: ['dialog', 'second'] becomes ['dialog'], so
  // the first dialog stays open. An empty list stays empty.
  const close = () => setOpen(open.slice(0, -1));

  return (
    <Section title="Dialog, Drawer, FloatingPanel, FloatingBox">
      <Row>
        <Button onClick={() => show('dialog')}>대화 상자</Button>
        {PLACEMENTS.map((placement) => (
          <Button key={placement} onClick={() => show(placement)}>
            서랍 {placement}
          </Button>
        ))}
        <Button onClick={() => show('panel')}>떠 있는 창</Button>
        <Button onClick={(event) => setPlace({ x: event.clientX, y: event.clientY })}>떠 있는 상자</Button>
      </Row>
      <Dialog isOpen={open.includes('dialog')} onClose={close} onRequestClose={close}>
        <h5 className="mb-4">엔터티 이름 변경</h5>
        <Input
          autoFocus
          aria-label="엔터티 이름"
          value={name}
          onChange={(event) => setName(event.target.value)}
        />
        <div className="dialog-buttons">
          <Button onClick={() => show('second')}>삭제</Button>
          <Button variant="solid" onClick={close}>
            적용
          </Button>
        </div>
        <Dialog isOpen={open.includes('second')} width={400} closable={false} onRequestClose={close}>
          <h5 className="mb-2">"{name}"을(를) 삭제할까요?</h5>
          <p>연결된 관계 3개도 함께 사라집니다.</p>
          <div className="dialog-buttons">
            <Button onClick={close}>취소</Button>
            <Button variant="solid" color="red-600" onClick={close}>
              삭제
            </Button>
          </div>
        </Dialog>
      </Dialog>
      {PLACEMENTS.map((placement) => (
        <Drawer
          key={placement}
          placement={placement}
          height={placement === 'left' || placement === 'right' ? undefined : '40%'}
          isOpen={open.includes(placement)}
          title="설정"
          onClose={close}
          onRequestClose={close}
          footer={<Button onClick={close}>완료</Button>}
        >
          모델의 표시 방법을 정합니다.
        </Drawer>
      ))}
      <FloatingPanel isOpen={open.includes('panel')} width={640} height={400}>
        <header className="flex h-14 shrink-0 items-center justify-between border-b border-gray-200 px-5 dark:border-gray-700">
          <h4>구조 분석</h4>
          <CloseButton onClick={close} />
        </header>
        <div className="min-h-0 flex-1 overflow-y-auto p-5">
          <p className="mb-4">뒤의 페이지를 계속 쓸 수 있습니다.</p>
          <Button onClick={() => show('dialog')}>위에 대화 상자 열기</Button>
        </div>
      </FloatingPanel>
      {place && (
        <FloatingBox at={place} label="표시" title="표시" className="p-3" onClose={() => setPlace(undefined)}>
          머리글로 옮길 수 있습니다.
        </FloatingBox>
      )}
    </Section>
  );
}
