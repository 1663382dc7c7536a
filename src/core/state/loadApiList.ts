import { createAsyncThunk } from '@reduxjs/toolkit';
import { logInfo } from '@/core/support/logging';
import type { ApiRegistryEntry } from './commonState';

/** Fills the list of backend operations from `fetchList`, the client's way to ask for it. */
export const loadApiList = createAsyncThunk(
  'base/common/loadApiList',
  async (fetchList: () => Promise<ApiRegistryEntry[]>) => {
    const list = await fetchList();
    logInfo('API 목록 로드 성공:', list.length);
    return list;
  },
);
