/*
 * Shows dropdowns with different placements and triggers, and below them two side menus. The four
 * enabled dropdowns draw the same rows and share one chosen key, so a pick in one counts for all
 * of them. The menus stand apart: they get default keys only, and no state here follows them.
 */
import { Copy, Database, LogOut, Settings } from 'lucide-react';
import { useState } from 'react';
import { Button, Dropdown, Menu, MenuItem, useKitConfig } from '@/ui/kit';
import { Row, Section } from './Section';

export function MenuSamples() {
  // Serves as the variant of the first dropdown's title and of one of the two menus. The variant
  // is also that menu's key, so a change of mode mounts it anew, back at its default keys.
  const { mode } = useKitConfig();
  // Matches the eventKey of the 논리 모델 row, which is therefore the active one at the start.
  const [chosen, setChosen] = useState('erd');
  // One element tree placed in four dropdowns. React elements are only descriptions, so each
  // dropdown mounts its own copy of the rows, and an edit here changes all four.
  const rows = (
    <>
      <Dropdown.Item variant="header" className="px-3 py-2">
        <b>김모델</b>
        <div className="text-xs text-quiet">modeler@example.com</div>
      </Dropdown.Item>
      <Dropdown.Item variant="divider" />
      <Dropdown.Item eventKey="erd">
        <Database size={16} /> 논리 모델
      </Dropdown.Item>
      <Dropdown.Item eventKey="copy" disabled>
        <Copy size={16} /> 모델 복제
      </Dropdown.Item>
      <Dropdown.Menu title="내보내기">
        <Dropdown.Item eventKey="xlsx">엑셀 파일</Dropdown.Item>
        <Dropdown.Item eventKey="json">JSON 파일</Dropdown.Item>
      </Dropdown.Menu>
      <Dropdown.Item eventKey="settings">
        <Settings size={16} /> 설정
      </Dropdown.Item>
      <Dropdown.Item variant="divider" />
      <Dropdown.Item eventKey="out">
        <LogOut size={16} /> 로그아웃
      </Dropdown.Item>
    </>
  );
  // The default parameter covers a selection that comes without a key, because the state holds a
  // string and not undefined. Only the key is passed on to the setter.
  const shared = { activeKey: chosen, onSelect: (key = '') => setChosen(key), menuStyle: { width: 200 } };

  return (
    <Section title="Dropdown">
      <Row>
        <Dropdown {...shared} renderTitle={<MenuItem variant={mode}>모델</MenuItem>}>
          {rows}
        </Dropdown>
        <Dropdown {...shared} title="오른쪽 정렬" placement="bottom-end">
          {rows}
        </Dropdown>
        <Dropdown {...shared} title="위로" placement="top-start">
          {rows}
        </Dropdown>
        <Dropdown {...shared} renderTitle={<Button size="sm">마우스를 올리면</Button>} trigger="hover">
          {rows}
        </Dropdown>
        <Dropdown title="사용 안 함" disabled />
      </Row>
      <div className="grid grid-cols-2 gap-2">
        {([mode, 'themed'] as const).map((variant) => (
          <Menu
            key={variant}
            variant={variant}
            defaultActiveKeys={['list']}
            defaultExpandedKeys={['model']}
            aria-label={variant}
          >
            <Menu.MenuGroup label="작업">
              <Menu.MenuCollapse label="모델" eventKey="model">
                <Menu.MenuItem eventKey="list">모델 목록</Menu.MenuItem>
                <Menu.MenuItem eventKey="shared">공유 모델</Menu.MenuItem>
              </Menu.MenuCollapse>
              <Menu.MenuItem eventKey="settings">설정</Menu.MenuItem>
            </Menu.MenuGroup>
          </Menu>
        ))}
      </div>
    </Section>
  );
}
