import { KeyRound, Plus, Trash2 } from 'lucide-react';
import { useState } from 'react';
import { apiKeyStore, getStorageOptions, type SavedKeyInfo } from '@/assistant/keys/ApiKeyStore';
import { Alert, Button, classNames, DangerQuestion, Dialog } from '@/ui/kit';
import { ApiKeyForm } from './ApiKeyForm';
import './keyManager.css';

interface Props {
  isOpen: boolean;
  onClose: () => void;
}

/** The user's own keys for the providers of language models. */
export default function ApiKeyManager({ isOpen, onClose }: Props) {
  return (
    <Dialog
      isOpen={isOpen}
      width={600}
      shouldCloseOnOverlayClick={false}
      onClose={onClose}
      onRequestClose={onClose}
    >
      <Keys onClose={onClose} />
    </Dialog>
  );
}

function Keys({ onClose }: { onClose: () => void }) {
  const [keys, setKeys] = useState(() => apiKeyStore.getAllSavedKeys());
  /** Undefined until the form was open once: only then does the keyboard go to the button that opens it. */
  const [isAdding, setIsAdding] = useState<boolean>();
  const [unwanted, setUnwanted] = useState<SavedKeyInfo>();
  const reload = () => setKeys(apiKeyStore.getAllSavedKeys());

  return (
    <>
      <header className="key-header">
        <KeyRound size={18} className="title-icon" aria-hidden />
        <h4>API 키 관리</h4>
        {!isAdding && (
          <Button size="sm" icon={<Plus />} autoFocus={isAdding === false} onClick={() => setIsAdding(true)}>
            새 API 키 등록
          </Button>
        )}
      </header>
      <Alert type="info" className="my-4 text-sm">
        입력한 API 키는 브라우저에만 저장되며, AI 요청 시에만 안전하게 사용됩니다. 서버에서 기본 제공하는
        API를 사용하려면 키를 등록하지 않아도 됩니다.
      </Alert>
      {isAdding && <ApiKeyForm onSaved={reload} onClose={() => setIsAdding(false)} />}
      <h6 className="mb-2">등록된 API 키</h6>
      {keys.length === 0 ? (
        <div className="key-none">
          <KeyRound size={28} className="mb-2 opacity-40" aria-hidden />
          <p>등록된 API 키가 없습니다.</p>
          <p className="text-xs">서버 기본 API를 사용 중입니다.</p>
        </div>
      ) : (
        <ul className="space-y-2">
          {keys.map((key) => (
            <KeyRow key={key.providerId} info={key} onDelete={() => setUnwanted(key)} />
          ))}
        </ul>
      )}
      <div className="dialog-buttons">
        <Button onClick={onClose}>닫기</Button>
      </div>
      <DangerQuestion
        isOpen={!!unwanted}
        title="API 키 삭제"
        message="이 API 키를 삭제하시겠습니까?"
        onClose={() => setUnwanted(undefined)}
        onConfirm={() => unwanted && void apiKeyStore.deleteApiKey(unwanted.providerId).then(reload)}
      />
    </>
  );
}

function KeyRow({ info, onDelete }: { info: SavedKeyInfo; onDelete: () => void }) {
  const { nickname, providerName, maskedKey, storageOption, hasKey } = info;
  const kept = getStorageOptions().find(({ value }) => value === storageOption);
  return (
    <li className={classNames('key-row', !hasKey && 'key-row-gone')}>
      <div className="min-w-0 grow">
        <p className="flex items-center gap-2">
          <strong className="truncate">{nickname || providerName}</strong>
          <span className="key-badge">{providerName}</span>
          {!hasKey && <span className="key-badge key-badge-gone">만료됨</span>}
        </p>
        <p className="text-xs text-quiet">
          <code>{maskedKey}</code> • {kept?.label ?? storageOption}
        </p>
      </div>
      <Button
        size="sm"
        variant="plain"
        title="삭제"
        aria-label={`${nickname || providerName} 삭제`}
        icon={<Trash2 />}
        onClick={onDelete}
      />
    </li>
  );
}
