import { Spinner } from '@/ui/kit';

/** Says that something is coming, but only where it takes long enough to wonder. */
export function Loading() {
  return (
    <div className="flex h-full animate-[fade-in_200ms_300ms_backwards] items-center justify-center">
      <Spinner size={32} />
    </div>
  );
}
