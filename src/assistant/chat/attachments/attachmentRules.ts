import type { ModelType } from '@/assistant/gateway/records';

interface AttachmentLimits {
  maxFiles: number;
  maxSizePerFile: number;
  supportedFormats: readonly string[];
  description: string;
}

const MB = 1024 * 1024;

/** What the language models take. */
const ATTACHMENT_LIMITS: Record<ModelType, AttachmentLimits> = {
  deepseek: {
    maxFiles: 5,
    maxSizePerFile: 10 * MB,
    supportedFormats: ['.txt', '.pdf', '.docx', '.xlsx', '.png', '.jpg', '.jpeg', '.sql'],
    description: '최대 5개 파일, 파일당 10MB 이하 (텍스트, SQL, PDF, Office, 이미지)',
  },
  claude: {
    maxFiles: 10,
    maxSizePerFile: 25 * MB,
    supportedFormats: [
      '.txt',
      '.pdf',
      '.docx',
      '.xlsx',
      '.csv',
      '.json',
      '.png',
      '.jpg',
      '.jpeg',
      '.gif',
      '.sql',
    ],
    description: '최대 10개 파일, 파일당 25MB 이하 (텍스트, SQL, PDF, Office, 이미지, 데이터)',
  },
};

export const limitsOf = (modelType: ModelType): AttachmentLimits =>
  ATTACHMENT_LIMITS[modelType] ?? ATTACHMENT_LIMITS.deepseek;

/** ".pdf"; empty for a name without one. */
const endingOf = (name: string): string =>
  name.includes('.') ? name.slice(name.lastIndexOf('.')).toLowerCase() : '';

const isSupported = ({ name, size }: File, { supportedFormats, maxSizePerFile }: AttachmentLimits): boolean =>
  supportedFormats.includes(endingOf(name)) && size <= maxSizePerFile;

export function formatFileSize(bytes: number): string {
  if (bytes < 1024) return `${bytes} B`;
  return bytes < MB ? `${(bytes / 1024).toFixed(2)} KB` : `${(bytes / MB).toFixed(2)} MB`;
}

export interface Attached {
  files: File[];
  /** What the user has to hear about his files, such as why one was not taken. */
  complaints: string[];
}

function complaintAbout(file: File, limits: AttachmentLimits): string | undefined {
  const ending = endingOf(file.name);
  if (!limits.supportedFormats.includes(ending)) {
    return `지원되지 않는 파일 형식입니다: ${file.name}${ending && ` (${ending})`}`;
  }
  if (file.size <= limits.maxSizePerFile) return undefined;
  const [size, most] = [file.size, limits.maxSizePerFile].map(formatFileSize);
  return `파일 크기가 너무 큽니다: ${file.name} (${size} > ${most})`;
}

/** Adds what the language model takes of `offered` to the files that are attached already. */
export function attachFiles(attached: File[], offered: File[], modelType: ModelType): Attached {
  const limits = limitsOf(modelType);
  const complaints = offered.flatMap((file) => complaintAbout(file, limits) ?? []);
  const accepted = offered.filter((file) => isSupported(file, limits));
  const room = Math.max(limits.maxFiles - attached.length, 0);
  if (accepted.length > room) complaints.push(`최대 ${limits.maxFiles}개의 파일만 첨부할 수 있습니다.`);
  return { files: [...attached, ...accepted.slice(0, room)], complaints };
}

const BLIND_MODEL_TEXT =
  'DeepSeek 모델은 이미지 분석을 지원하지 않습니다. 이미지 분석이 필요하면 Claude 모델로 전환하세요.';

/** Adds pictures from the clipboard. A language model that can't see gets them as well, with a warning. */
export function attachPictures(attached: File[], pictures: File[], modelType: ModelType): Attached {
  const { files, complaints } = attachFiles(attached, pictures, modelType);
  const isUnseen =
    modelType === 'deepseek' && pictures.some((file) => isSupported(file, limitsOf(modelType)));
  return { files, complaints: isUnseen ? [...complaints, BLIND_MODEL_TEXT] : complaints };
}

/** What stays attached when another language model is chosen. */
export function pruneAttachments(attached: File[], modelType: ModelType): Attached {
  const limits = limitsOf(modelType);
  const files = attached.filter((file) => isSupported(file, limits)).slice(0, limits.maxFiles);
  if (files.length === attached.length) return { files: attached, complaints: [] };
  return {
    files,
    complaints: ['모델 변경으로 인해 일부 첨부 파일이 지원되지 않습니다. 첨부 파일을 다시 확인해주세요.'],
  };
}

export type FileKind = 'picture' | 'sql' | 'text' | 'other';

const KINDS: Record<string, FileKind> = {
  '.png': 'picture',
  '.jpg': 'picture',
  '.jpeg': 'picture',
  '.gif': 'picture',
  '.bmp': 'picture',
  '.sql': 'sql',
  '.txt': 'text',
  '.csv': 'text',
  '.json': 'text',
};

/** A file that is called only ".sql" is a hidden one without an ending. */
export const kindOfFile = ({ name }: File): FileKind =>
  (name.lastIndexOf('.') > 0 && KINDS[endingOf(name)]) || 'other';

/** Pictures on the clipboard, unless they only illustrate a text that was copied, as cells of a sheet are. */
export function picturesIn(clipboard: DataTransfer, now = new Date()): File[] {
  if (clipboard.getData('text/plain')) return [];
  const stamp = now.toISOString().replace(/[:.]/g, '-');
  return [...clipboard.items].flatMap((item) => {
    const picture = item.type.startsWith('image/') ? item.getAsFile() : null;
    if (!picture) return [];
    const ending = item.type.slice('image/'.length).toLowerCase() || 'png';
    return [new File([picture], `pasted-${stamp}.${ending}`, { type: item.type })];
  });
}
