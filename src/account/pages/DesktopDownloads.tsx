/*
 * Fetches the list of installers once after mounting and renders a link for each file. Until the
 * list arrives, or when it is empty, nothing is rendered.
 */
import { useEffect, useState } from 'react';
import { type DownloadFile, listDownloads } from '@/account/client/downloads';
import { formatByteSize } from './formatByteSize';

/** Offers the installers of the desktop program, if there are any. */
export function DesktopDownloads() {
  const [{ version, files }, setOffer] = useState<{ version: string; files: DownloadFile[] }>({
    version: '',
    files: [],
  });
  // The void matters: React would take a returned promise for a cleanup function.
  useEffect(() => void listDownloads().then(setOffer), []);
  if (files.length === 0) return null;
  return (
    <section className="downloads" aria-label="데스크톱 설치 버전">
      <h5>💾 데스크톱 설치 버전 {version && <span>v{version}</span>}</h5>
      <ul>
        {files.map((file) => (
          <li key={file.url}>
            <DesktopDownloadLink {...file} />
          </li>
        ))}
      </ul>
    </section>
  );
}

/**
 * The comparisons with 0 yield false, which React doesn't render; a bare count of 0 would appear
 * as the text "0". A file without a last download gets no date in its title.
 */
const DesktopDownloadLink = ({ url, label, size, count, lastDownloadAt, description }: DownloadFile) => (
  <a href={url} download>
    <span className="action-link">{label}</span>
    {size > 0 && <span>({formatByteSize(size)})</span>}
    {count > 0 && (
      <span
        className="download-count"
        title={lastDownloadAt && `최근: ${new Date(lastDownloadAt).toLocaleString('ko-KR')}`}
      >
        ⬇ {count.toLocaleString()}
      </span>
    )}
    {description && <small>{description}</small>}
  </a>
);
