import { Check, ExternalLink, X } from 'lucide-react';
import { useId, useState } from 'react';
import { type ApiKeyStorageOption, apiKeyStore, getStorageOptions } from '@/assistant/keys/ApiKeyStore';
import { findProvider, getAvailableProviders, validateApiKey } from '@/assistant/keys/providers';
import { Button, FormItem, Input, PasswordInput, Select } from '@/ui/kit';

const HINTS: Record<ApiKeyStorageOption, string> = {
  session: '탭을 닫으면 API 키가 삭제됩니다.',
  browser: '브라우저를 닫으면 API 키가 삭제됩니다.',
  permanent: '직접 삭제하기 전까지 API 키가 유지됩니다.',
};

const LEAST_LENGTH = 20;

/** What is wrong with a key; nothing while it can't be judged yet. */
function faultOf(providerId: string, key: string): string | undefined {
  if (!key || !providerId) return undefined;
  if (key.length < LEAST_LENGTH) return 'API 키가 너무 짧습니다.';
  return validateApiKey(providerId, key) ? undefined : 'API 키 형식이 올바르지 않습니다.';
}

interface Props {
  onSaved: () => void;
  onClose: () => void;
}

export function ApiKeyForm({ onSaved, onClose }: Props) {
  const id = useId();
  const [providerId, setProviderId] = useState('');
  const [key, setKey] = useState('');
  const [nickname, setNickname] = useState('');
  const [storageOption, setStorageOption] = useState<ApiKeyStorageOption>('session');
  const [isSaving, setIsSaving] = useState(false);
  const [hasFailed, setHasFailed] = useState(false);
  const provider = findProvider(providerId);
  const fault = faultOf(providerId, key);
  const isValid = !!provider && !!key && !fault;
  const error = fault ?? (hasFailed ? 'API 키 저장에 실패했습니다.' : undefined);

  const save = async () => {
    setIsSaving(true);
    const isSaved = await apiKeyStore.saveApiKey(providerId, key, storageOption, nickname);
    setIsSaving(false);
    setHasFailed(!isSaved);
    if (!isSaved) return;
    onSaved();
    onClose();
  };

  return (
    <form className="key-form" autoComplete="off" onSubmit={(event) => event.preventDefault()}>
      <h6 className="mb-3">새 API 키 등록</h6>
      <div className="key-form-fields">
        <FormItem label="LLM 제공자">
          <Select
            autoFocus
            aria-label="LLM 제공자"
            placeholder="제공자 선택..."
            isSearchable={false}
            options={getAvailableProviders()}
            getOptionLabel={({ name }) => name}
            getOptionValue={(option) => option.id}
            value={provider ?? null}
            onChange={(next) => {
              if (!next) return;
              setProviderId(next.id);
              setNickname(next.name);
            }}
          />
          {provider && (
            <a className="key-link" href={provider.docsUrl} target="_blank" rel="noreferrer">
              API 키 발급받기 <ExternalLink size={13} aria-hidden />
            </a>
          )}
        </FormItem>
        <FormItem label="API 키" htmlFor={`${id}-key`} invalid={!!error} errorMessage={error}>
          <div className="flex items-center gap-2">
            <PasswordInput
              id={`${id}-key`}
              autoComplete="new-password"
              placeholder={provider?.placeholder ?? 'API 키 입력...'}
              value={key}
              onChange={({ target }) => {
                setKey(target.value.trim());
                setHasFailed(false);
              }}
            />
            {isValid && (
              <Check size={18} className="shrink-0 text-emerald-600" role="img" aria-label="올바른 형식" />
            )}
            {fault && (
              <span title={fault}>
                <X size={18} className="shrink-0 text-red-600" aria-hidden />
              </span>
            )}
          </div>
        </FormItem>
        <FormItem label="별칭 (선택)" htmlFor={`${id}-name`}>
          <Input
            id={`${id}-name`}
            placeholder="내 OpenAI 키"
            value={nickname}
            onChange={({ target }) => setNickname(target.value)}
          />
        </FormItem>
        <FormItem label="저장 옵션">
          <Select
            aria-label="저장 옵션"
            isSearchable={false}
            options={getStorageOptions()}
            value={getStorageOptions().find(({ value }) => value === storageOption)}
            onChange={(next) => next && setStorageOption(next.value)}
          />
          <p className="mt-1 text-xs text-quiet">{HINTS[storageOption]}</p>
        </FormItem>
      </div>
      <div className="flex justify-end gap-2">
        <Button size="sm" onClick={onClose}>
          취소
        </Button>
        <Button size="sm" variant="solid" disabled={!isValid} loading={isSaving} onClick={() => void save()}>
          저장
        </Button>
      </div>
    </form>
  );
}
