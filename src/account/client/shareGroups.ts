import type { ShareGroup } from '@/core/state/userSlice';
import { askServer } from './askServer';

/** The groups in which the user shares models. */
export async function getShareGroups(userId: string): Promise<ShareGroup[]> {
  const query = new URLSearchParams({ 사용자ID: userId });
  const response = await askServer(`/mdlrmdl/shrgrpLst?${query}`);
  if (!response.ok) throw new Error('서버 응답이 실패했습니다');
  const reply: { shrgrpLst?: ShareGroup[] } | null = await response.json();
  return reply?.shrgrpLst ?? [];
}
